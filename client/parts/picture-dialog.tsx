/*
 * Shows one picture in a dialog and turns it by clicks. The angle and the loaded size together
 * give the proportions of the turned picture, which go to the stylesheet as custom properties.
 */
import { type CSSProperties, useState } from "react";
import { text } from "../common/texts/labels";
import { DialogFrame } from "./dialog-frame";
import "./picture-dialog.css";

/**
 * Stands in until `onLoad` reports the real size; being square, it gives a shape of 1 at any
 * angle.
 */
const unknownSize = { naturalWidth: 300, naturalHeight: 300 };

function Picture({ address }: { address: string }) {
  const [angle, setAngle] = useState(0);
  const [{ naturalWidth: width, naturalHeight: height }, setSize] = useState(unknownSize);
  // The angle grows past 360 without a reset, so the remainder decides: 90, 270 and 450 lie on the
  // side, 180 and 360 do not.
  const isOnSide = angle % 180 !== 0;
  // A picture of 400 by 300 turned once is 300 across and 400 down. Its shape is 0.75, just above
  // the limit for `data-tall`.
  const [across, down] = isOnSide ? [height, width] : [width, height];
  const hint = text("inbox_rotatimage", "Click to rotate image.");
  return (
    <button
      type="button"
      className="enlarged-picture"
      title={hint}
      data-autofocus
      // Upright photos are 3:4, rounded to whole pixels.
      data-tall={across / down < 0.74 || undefined}
      style={{ "--shape": across / down, "--largest": `${across}px` } as CSSProperties}
      onClick={() => setAngle(angle + 90)}
    >
      <img
        id="displayVoxtrelImageMax"
        src={address}
        alt={hint}
        data-on-side={isOnSide || undefined}
        style={{ rotate: `${angle}deg` }}
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          setSize({ naturalWidth, naturalHeight })
        }
      />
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
