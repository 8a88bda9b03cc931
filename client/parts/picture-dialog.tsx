import { Modal } from "@mantine/core";
import { useState } from "react";
import { text } from "../common/labels";
import "./picture-dialog.css";

/** A picture as large as the screen allows. Each click turns it by a quarter. */
export function PictureDialog({ address, onClose }: { address: string | undefined; onClose(): void }) {
  const [angle, setAngle] = useState(0);
  // It fades with its picture in it.
  const [shown, setShown] = useState(address);
  if (address && address !== shown) {
    setShown(address);
    setAngle(0);
  }
  const turn = text("inbox_rotatimage", "Rotate");
  return (
    <Modal id="maximize-img" opened={address !== undefined} onClose={onClose} size="auto" centered>
      <button type="button" className="enlarged-picture" title={turn} onClick={() => setAngle(angle + 90)}>
        <img id="displayVoxtrelImageMax" src={shown} alt={turn} style={{ rotate: `${angle}deg` }} />
      </button>
    </Modal>
  );
}
