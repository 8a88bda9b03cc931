/*
 * Offers a visitor two ways on: to the stakeholder sign-up for one built-in organisation, or to
 * the login page. Where the deployment `managesElsewhere`, the sign-up button is left out and only
 * the login remains.
 */
import { Button, Stack } from "@mantine/core";
import { linkedClientName } from "../contract/built-in-clients";
import { deployment } from "./common/deployment";
import { leaveFor } from "./common/screen/busy";
import { openPage } from "./common/screen/page";
import { text } from "./common/texts/labels";
import { EntryFrame } from "./pages/sign-in/shared";

/**
 * The name contains blanks, which would not be valid in a query as they are; encoding turns each
 * into %20.
 */
const onSignUpPage = () => leaveFor(`stkholdersnup?clientcd=${encodeURIComponent(linkedClientName)}`);
const onSignUpIn = () => leaveFor("index");

// This page asks the service nothing; it speaks the language whose texts the browser has.
openPage(
  <EntryFrame>
    <Stack>
      {!deployment.managesElsewhere && (
        <Button id="signuplinkbutton" size="md" onClick={onSignUpPage}>
          {text("signUp_clickToSignUp", "Click to Sign Up")}
        </Button>
      )}
      <Button id="loginlinkbutton" size="md" variant="default" onClick={onSignUpIn}>
        {text("login_loginbutton", "Login")}
      </Button>
    </Stack>
  </EntryFrame>,
);
