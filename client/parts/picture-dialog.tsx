import { useState } from "react";
import { text } from "../common/labels";
import { DialogFrame } from "./dialog-frame";
import "./picture-dialog.css";

function Picture({ address }: { address: string }) {
  const [angle, setAngle] = useState(0);
  const hint = text("inbox_rotatimage", "Click to rotate image.");
  return (
    <button
      type="button"
      className="enlarged-picture"
      title={hint}
      data-autofocus
      onClick={() => setAngle(angle + 90)}
    >
      <img id="displayVoxtrelImageMax" src={address} alt={hint} style={{ rotate: `${angle}deg` }} />
    </button>
  );
}

/** A picture as large as the screen allows. Each click turns it by a quarter. */
export const PictureDialog = ({ address, onClose }: { address: string | undefined; onClose(): void }) => (
  <DialogFrame
    id="maximize-img"
    label={text("inbox_maxandrotatimage", "Maximise and Rotate")}
    opened={address !== undefined}
    onClose={onClose}
  >
    <Picture address={address ?? ""} />
  </DialogFrame>
);
