import { CloseButton } from "@mantine/core";
import { text as label } from "../../common/texts/labels";

/** What has just happened. It takes a place of its own above the list or the case, and stays until something else happens. */
export const InboxNote = ({ text, onClose }: { text: string; onClose(): void }) => (
  <div role="status" className="inbox-note">
    {text && (
      <p>
        {text}
        <CloseButton
          variant="transparent"
          c="white"
          aria-label={label("default_close", "Close")}
          onClick={onClose}
        />
      </p>
    )}
  </div>
);
