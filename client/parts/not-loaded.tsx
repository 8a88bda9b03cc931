import { Button } from "@mantine/core";
import { text } from "../common/labels";
import { getMessageNetwokErrorCommon } from "../common/network";
import "./not-loaded.css";

/** In place of what did not come, with the way to ask for it again. */
export const NotLoaded = ({ onRetry, message }: { onRetry(): void; message?: string }) => (
  <div className="not-loaded">
    <p>{message ?? getMessageNetwokErrorCommon()}</p>
    <Button variant="light" onClick={onRetry}>
      {text("default_refresh", "Refresh")}
    </Button>
  </div>
);
