import { Button } from "@mantine/core";
import { text } from "../common/labels";
import { getMessageNetwokErrorCommon } from "../common/network";
import "./not-loaded.css";

/** The error state of a failed load, with a retry button. */
export const NotLoaded = ({ onRetry, message }: { onRetry(): void; message?: string }) => (
  <div className="not-loaded">
    <p>{message ?? getMessageNetwokErrorCommon()}</p>
    <Button variant="light" onClick={onRetry}>
      {text("default_refresh", "Refresh")}
    </Button>
  </div>
);
