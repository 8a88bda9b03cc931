/*
 * Shows drop-downs for language, time zone and country, each filled by a request of its own. The
 * three requests run side by side, and a failure of one is reported without hiding the other
 * lists.
 */
import { NativeSelect } from "@mantine/core";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { toOptions } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { openEntryPage } from "../steps/requests";
import { Step } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";

const root = "restAdminWsUrl";
/**
 * Passed to all three requests, because somebody who registers has not signed in yet.
 */
const anonymous = { anonymous: true };

function RegistrationLists() {
  const languages = useService(root, "languageForVoxtrel", {}, anonymous);
  const timeZones = useService(root, "loadTimeZoneList", {}, anonymous);
  const countries = useService(root, "countryForVoxtrel", {}, anonymous);
  // The keys of an entry are spread into its select, so a key added here becomes a prop there.
  // `data` is undefined until its answer has arrived, so `toOptions` has to accept that.
  const lists = [
    {
      id: "language",
      label: text("default_language", "Language"),
      data: toOptions(languages.data?.languageList, (one) => [
        one.languageId,
        `${one.languageName} (${one.aliasLanguage})`,
      ]),
    },
    {
      id: "time_zone",
      label: text("default_timezone", "Time Zone"),
      data: toOptions(timeZones.data?.timeZones, (zone) => [
        zone.timeZoneId,
        `${zone.timeZoneName} (${zone.timeZoneOffset})`,
      ]),
    },
    {
      id: "country",
      label: text("credentials_country", "Country"),
      data: toOptions(countries.data?.countryList, (one) => [one.countryId, one.countryName]),
    },
  ];
  return (
    <Step title={text("registerAccount", "Register")} onBack={openEntryPage}>
      <QueryError of={[languages, timeZones, countries]} />
      {lists.map((list) => (
        <NativeSelect key={list.id} size="md" {...list} />
      ))}
    </Step>
  );
}

openFirstStep(RegistrationLists);
