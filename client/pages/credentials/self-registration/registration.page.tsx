import { NativeSelect } from "@mantine/core";
import type { Answer } from "../../../../contract/subjects";
import { text } from "../../../common/labels";
import type { Option } from "../../../parts/form/options";
import { openEntryPage, send, showResult } from "../steps/requests";
import { Step } from "../steps/step";
import { ifKeptHere, openFirstStep } from "../steps/visitor-page";
import { useChoices } from "./use-choices";

const pickList =
  <N extends "languageForVoxtrel" | "loadTimeZoneList" | "countryForVoxtrel">(
    endpoint: N,
    toOptions: (answer: Answer<"restAdminWsUrl", N>) => Option[] | undefined,
  ) =>
  async () => {
    const answer = await send("restAdminWsUrl", endpoint, {} as never, { inBackground: true });
    if (answer?.responseCode === 100) return toOptions(answer);
    if (answer) void showResult(answer.responseMessage);
  };

const getLanguagesForVoxtrel = pickList("languageForVoxtrel", ({ languageList }) =>
  languageList?.map((l) => ({
    value: String(l.languageId),
    label: `${l.languageName} (${l.aliasLanguage})`,
  })),
);
const getTimeZoneList = pickList("loadTimeZoneList", ({ timeZones }) =>
  timeZones?.map((zone) => ({
    value: zone.timeZoneId,
    label: `${zone.timeZoneName} (${zone.timeZoneOffset})`,
  })),
);
const getCountryList = pickList("countryForVoxtrel", ({ countryList }) =>
  countryList?.map((country) => ({ value: String(country.countryId), label: country.countryName })),
);

function RegistrationLists() {
  const languages = useChoices("all", getLanguagesForVoxtrel);
  const timeZones = useChoices("all", getTimeZoneList);
  const countries = useChoices("all", getCountryList);
  return (
    <Step title={text("registerAccount", "Register")} onBack={openEntryPage}>
      <NativeSelect id="language" label={text("default_language", "Language")} data={languages} size="md" />
      <NativeSelect id="time_zone" label={text("default_timezone", "Time Zone")} data={timeZones} size="md" />
      <NativeSelect id="country" label={text("credentials_country", "Country")} data={countries} size="md" />
    </Step>
  );
}

openFirstStep(ifKeptHere(RegistrationLists));
