/*
 * Shows the personal details of the applicant whose id is in the session, or asks for a customer
 * to be chosen when there is none. Applicant requests the data by that id and lays it out as a
 * list of labels and values. The address is put together from its parts with a possible line break
 * after each comma.
 */
import { useService } from "../../common/request/use-service";
import { contextAsTexts } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { openInnerPage } from "../../frame/inner-page";
import { DetailList } from "../../parts/detail-list";
import { ListPage, Panel } from "../../parts/list-page";
import { Loaded } from "../../parts/loaded";
import { ChooseCustomerFirst, editionTexts } from "./page-parts";

/** The parts are joined without blanks, so the line may break after each comma. */
const Address = ({ parts }: { parts: string[] }) =>
  parts.flatMap((part, i) => (i === 0 ? [part] : [",", <wbr key={parts.slice(0, i).join()} />, part]));

/**
 * A component of its own, because a hook may not be called conditionally: with no id Applicant is
 * not rendered, and so no request is made.
 */
function Applicant({ applicantId }: { applicantId: string }) {
  const query = useService(
    "restTavrelApplicantWsUrl",
    "getApplicantDataById",
    { ...contextAsTexts(), applicantId },
    { texts: editionTexts },
  );
  return (
    <Panel id="customerProfileTableDiv" title="Profile">
      <Loaded query={query}>
        {({ applicant: { personalDetails: who } }) => (
          <DetailList
            details={[
              ["Name", `${who.firstName} ${who.lastName}`],
              ["DOB", who.dob],
              ["Email", who.email],
              ["SSN", who.maskedSSN],
              [
                "Address",
                <Address
                  key="address"
                  parts={[`${who.streetNo}-${who.streetName}`, who.city, who.state, who.zip, who.county]}
                />,
              ],
            ]}
          />
        )}
      </Loaded>
    </Panel>
  );
}

/**
 * Read once when the module is loaded. An id stored later has no effect until the page is loaded
 * again.
 */
const applicantId = session.get("applicantId");

openInnerPage(
  <ListPage title="Customer Profile" breadcrumb={["Sornet", "Customer Profile"]}>
    {applicantId ? <Applicant applicantId={applicantId} /> : <ChooseCustomerFirst />}
  </ListPage>,
  "Orvix - Customer Profile",
);
