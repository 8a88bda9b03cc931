import { Button } from "@mantine/core";
import { deployment } from "../../../common/deployment";
import { text } from "../../../common/texts/labels";

/** Opens the social network's own sign-in in a window of its own; it returns to a page of this application. */
export function SocialButton() {
  const { social, rootUrl } = deployment;
  if (!social) return null;
  const open = () => {
    const address = new URL(social.dialogUrl);
    const parameters = {
      client_id: social.appId,
      redirect_uri: `${rootUrl}CVoxtrelApp/pages/FacebookRedirect`,
      response_type: "token",
      scope: "email",
      display: "popup",
    };
    for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, value);
    window.open(address, "social-sign-in", "popup,width=620,height=720");
  };
  return (
    <Button id="fbSignInText" variant="default" fullWidth size="md" mt="lg" onClick={open}>
      {text("login_fbsignintext", "Sign in with Facebook")}
    </Button>
  );
}
