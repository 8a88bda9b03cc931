import { NativeSelect } from "@mantine/core";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { toOptions } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { openEntryPage } from "../steps/requests";
import { Step } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";

const root = "restAdminWsUrl";
const anonymous = { anonymous: true };

function RegistrationLists() {
  const languages = useService(root, "languageForVoxtrel", {}, anonymous);
  const timeZones = useService(root, "loadTimeZoneList", {}, anonymous);
  const countries = useService(root, "countryForVoxtrel", {}, anonymous);
  const lists = {
    language: toOptions(languages.data?.languageList, (one) => [
      one.languageId,
      `${one.languageName} (${one.aliasLanguage})`,
    ]),
    time_zone: toOptions(timeZones.data?.timeZones, (zone) => [
      zone.timeZoneId,
      `${zone.timeZoneName} (${zone.timeZoneOffset})`,
    ]),
    country: toOptions(countries.data?.countryList, (one) => [one.countryId, one.countryName]),
  };
  return (
    <Step title={text("registerAccount", "Register")} onBack={openEntryPage}>
      <QueryError of={[languages, timeZones, countries]} />
      <NativeSelect
        id="language"
        label={text("default_language", "Language")}
        data={lists.language}
        size="md"
      />
      <NativeSelect
        id="time_zone"
        label={text("default_timezone", "Time Zone")}
        data={lists.time_zone}
        size="md"
      />
      <NativeSelect
        id="country"
        label={text("credentials_country", "Country")}
        data={lists.country}
        size="md"
      />
    </Step>
  );
}

openFirstStep(RegistrationLists);
