/*
 * Lets somebody pick a picture for a profile and shows it at once, before anything is stored. The
 * chosen file belongs to the parent: a pick is checked by its type, handed up through `onChoose`,
 * and comes back as `chosen`, from which the preview is made. Only the preview's address and the
 * note of a refusal are kept here.
 */
import { IconCamera } from "@tabler/icons-react";
import { type ChangeEvent, useEffect, useState } from "react";
import nobody from "../../../assets/user-profile.svg";
import { text } from "../../../common/texts/labels";
import { acceptedTypes } from "../../../parts/encode-attachment";
import { showResult } from "../steps/requests";
import classes from "./profile.module.css";

const pictureTypes = acceptedTypes.filter((type) => type.startsWith("image/"));

export const pictureOnly = () =>
  text("credentials_pictureOnly", "Please choose a picture: JPEG, PNG, GIF or BMP.");

interface Props {
  /** The address of the stored picture. */
  stored?: string;
  chosen?: File;
  /** Without a file when the chosen one was refused. */
  onChoose(file?: File): void;
}

export function ProfilePicture({ stored, chosen, onChoose }: Props) {
  const [preview, setPreview] = useState<string>();
  const [isRefused, setRefused] = useState(false);
  useEffect(() => {
    // An object URL keeps the file in memory until it is revoked, so the cleanup gives it back
    // when another file comes or the component goes. Without a file the preview is cleared, and
    // the image falls back to `stored`, then to the placeholder.
    const address = chosen && URL.createObjectURL(chosen);
    setPreview(address);
    return () => void (address && URL.revokeObjectURL(address));
  }, [chosen]);

  function readIMAGE({ currentTarget: chooser }: ChangeEvent<HTMLInputElement>) {
    // Taken before the value is emptied below, which empties the list of files too.
    const file = chooser.files?.[0];
    if (!file) return;
    // The same file may be chosen again.
    chooser.value = "";
    // `accept` is only a hint to the browser, which lets people pick other files all the same, so
    // the type is checked again.
    const isPicture = pictureTypes.includes(file.type);
    setRefused(!isPicture);
    onChoose(isPicture ? file : undefined);
    // The usual message names PDF among the formats, which a profile cannot show.
    if (file.type === "application/pdf") void showResult(pictureOnly());
    else if (!isPicture)
      void showResult(text("selectImageOnly", "Please select gif/jpeg/jpg/png/bmp image/pdf formats only."));
  }

  const label = text("credentials_addPicture", "Add Profile Image");
  return (
    <div className={classes.picture}>
      <img id="previewImage" src={preview ?? stored ?? nobody} alt="" />
      <IconCamera size={38} aria-hidden />
      <input
        id="fileInput"
        type="file"
        accept={pictureTypes.join()}
        aria-label={label}
        title={isRefused ? text("credentials_noFile", "No File Selected") : (chosen?.name ?? label)}
        onChange={readIMAGE}
      />
    </div>
  );
}
