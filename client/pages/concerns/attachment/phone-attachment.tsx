/*
 * Offers the ways to attach something inside the phone application and passes the result to the
 * attachment it was given. Photos and library pictures come as Base64 and share one path, while a
 * PDF comes as a data URL that is checked first. Either way the attachment gets bare Base64
 * content and a file name made from the current time. The only state here is whether the choices
 * are open.
 */
import { Button, Stack } from "@mantine/core";
import { IconCamera } from "@tabler/icons-react";
import { useState } from "react";
import { phone } from "../../../common/phone";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { isTooLarge } from "../../../parts/encode-attachment";
import { showResult } from "../messages/result-dialog";
import type { Attachment } from "./use-attachment";
import { takePicture, useCamera } from "./use-camera";

const pdfHeader = "data:application/pdf;base64,";

/**
 * Calls onChosen only for a file that passes both checks, so after a failure or a refusal the
 * choices stay open for another try.
 */
async function getFile(attachment: Attachment, onChosen: () => void) {
  const file = await phone()
    .pickFile()
    .catch((error) => {
      if (phone().platform === "android") alert(text("attachment_failed", "file upload failed"));
      else void showResult(String(error));
    });
  // Also ends the flow after an error, as the handler above has reported it and returns nothing.
  if (!file) return;
  // The length is that of the whole data URL, whose Base64 takes four characters for three bytes.
  // As size is checked before type, a large file of another kind gets the message about size.
  if (isTooLarge(file.length))
    return attachment.drop(
      textUnlessEnglish("pdf_size_error", "cannot upload pdf,  size should be less than 10mb"),
    );
  // The header must match exactly, because its length is cut off below to leave the bare Base64.
  if (!file.startsWith(pdfHeader)) return attachment.drop(textUnlessEnglish("lblChoosePdf", "Choose Pdf"));
  onChosen();
  await attachment.take({
    name: "",
    content: Promise.resolve(file.slice(pdfHeader.length)),
    wireName: `${Date.now()}.pdf`,
  });
  void showResult(textUnlessEnglish("pdf_uploaded_msg", "PDF Uploaded Successfully"), "done");
}

/** In the phone application: a photo, a picture of the library, or a document. */
export function PhoneAttachment({ attachment }: { attachment: Attachment }) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  // Takes Base64 without a header. The preview needs the data URL around it, the content goes as
  // it is.
  const attach = (picture: string) => {
    close();
    void attachment.take({
      name: "",
      preview: `data:image/jpeg;base64,${picture}`,
      content: Promise.resolve(picture),
      wireName: `${Date.now()}.png`,
    });
  };
  const takePhoto = useCamera(attachment.draft, attach, true);
  // Where no picture comes back, nothing is attached and the choices stay open.
  const choosePicture = async () => {
    const picture = await takePicture("library");
    if (picture) attach(picture);
  };
  return (
    <>
      <Button
        id="captureImageFromCamera"
        variant="default"
        size="md"
        leftSection={<IconCamera size={20} stroke={1.7} />}
        aria-expanded={isOpen}
        aria-controls="captureCameraControls"
        onClick={() => setOpen(true)}
      >
        {text("default_uploadimage_pdf", text("inbox_student_reponseimageadd", "Add image"))}
      </Button>
      {isOpen && (
        <Stack id="captureCameraControls" gap={6}>
          <Button variant="light" onClick={takePhoto}>
            {text("default_takephoto", "Take Photo")}
          </Button>
          <Button variant="light" onClick={choosePicture}>
            {text("default_chooseexisting", "Choose Existing")}
          </Button>
          <Button variant="light" onClick={() => getFile(attachment, close)}>
            {text("lblChoosePdf", "Choose PDF")}
          </Button>
          <Button variant="default" onClick={close}>
            {text("default_cancel", "Cancel")}
          </Button>
        </Stack>
      )}
    </>
  );
}
