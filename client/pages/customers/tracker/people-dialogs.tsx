import { Button, NativeSelect, TextInput } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { IconSearch } from "@tabler/icons-react";
import type { Envelope } from "../../../../contract/endpoint";
import { operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Alias } from "../../../common/texts/use-aliases";
import { DialogFrame } from "../../../parts/dialog-frame";
import { Fields, FormButtons, RecordForm } from "../../../parts/form/record-form";
import { networks, openPosts } from "./hand-over";

interface Props {
  opened: boolean;
  onClose(): void;
  alias: Alias;
}

const blank = { firstName: "", lastName: "", socialMediaRefId: "" };

function saveCustomPOI(typed: typeof blank) {
  const { clientId, userId, projectId } = contextAsNumbers();
  return save(
    "restConfigurationWsUrl",
    "savePoiTracker",
    {
      clientId,
      userId,
      projectId,
      poiTracker: { ...typed, userId, clientId, projectId, active: "Y", poiId: 0 },
    },
    {
      ask: confirmation("Do you want to add the Custom POI ?", "Confirm"),
      texts: {
        100: "POI Saved successfully.",
        204: ({ responseMessage }: Envelope) => `POI not saved.\n${responseMessage}`,
        refused: "POI not saved.",
        failure: operationFailed("saveCustomPOI"),
      },
    },
  );
}

export function CustomPersonDialog({ alias, ...frame }: Props) {
  const form = useForm({
    initialValues: blank,
    validate: {
      firstName: isNotEmpty("Please enter the First Name."),
      lastName: isNotEmpty("Please enter the Last Name."),
    },
  });
  return (
    <DialogFrame id="custom-POI" title={alias("customPOI", "Add Custom POI")} {...frame}>
      <RecordForm form={form} onSave={saveCustomPOI} saveLabel={alias("go", "GO")} faultInDialog>
        <TextInput
          id="poiFirstName"
          label={alias("firstName", "First Name")}
          required
          data-autofocus
          maxLength={200}
          {...form.getInputProps("firstName")}
        />
        <TextInput
          id="poiLastName"
          label={alias("lastName", "Last Name")}
          required
          maxLength={200}
          {...form.getInputProps("lastName")}
        />
        <TextInput
          id="poiTweetName"
          label={alias("twitterLoginId", "Social Media Name")}
          autoCapitalize="none"
          maxLength={200}
          {...form.getInputProps("socialMediaRefId")}
        />
      </RecordForm>
    </DialogFrame>
  );
}

export function CommentSearchDialog({ alias, ...frame }: Props) {
  const form = useForm({
    initialValues: { commentText: "", network: "twitter" },
    validate: { commentText: isNotEmpty("Please enter a text to search for.") },
  });
  const onSearchComments = form.onSubmit(({ network, commentText }) => openPosts(network, { commentText }));
  return (
    <DialogFrame id="comment-search" title={alias("search", "Search")} {...frame}>
      <form onSubmit={onSearchComments}>
        <Fields>
          <TextInput
            label={alias("commentSearch", "Comment Search")}
            data-autofocus
            maxLength={500}
            {...form.getInputProps("commentText")}
          />
          <NativeSelect label="Social Media Type" data={networks} {...form.getInputProps("network")} />
        </Fields>
        <FormButtons>
          <Button type="submit" leftSection={<IconSearch size={18} />}>
            {alias("search", "Search")}
          </Button>
        </FormButtons>
      </form>
    </DialogFrame>
  );
}
