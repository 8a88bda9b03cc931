import { Button } from "@mantine/core";
import { text } from "../common/labels";
import { getMessageNetwokErrorCommon } from "../common/network";
import "./not-loaded.css";

/** In place of what did not come, with the way to ask for it again. */
export const NotLoaded = ({ onRetry }: { onRetry(): void }) => (
  <div className="not-loaded">
    <p>{getMessageNetwokErrorCommon()}</p>
    <Button variant="light" onClick={onRetry}>
      {text("default_refresh", "Refresh")}
    </Button>
  </div>
);
