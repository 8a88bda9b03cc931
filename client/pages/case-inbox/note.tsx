import { CloseButton } from "@mantine/core";
import { useEffect } from "react";
import { text as label } from "../../common/labels";

/** A toast that closes by itself. */
export function Note({ text, onClose }: { text: string; onClose(): void }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the time runs anew for each text
  useEffect(() => {
    const timer = setTimeout(onClose, 8000);
    return () => clearTimeout(timer);
  }, [text]);
  return (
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
}
