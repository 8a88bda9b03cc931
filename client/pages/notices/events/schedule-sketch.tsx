import type { ReactNode } from "react";
import { ListPage } from "../../../parts/list-page";
import { Note } from "../../../parts/note";
import { BackButton } from "../back-button";

/** The frame of the two schedule pages. No service stands behind them, and they say so. */
export const ScheduleSketch = ({ title, children }: { title: string; children: ReactNode }) => (
  <ListPage
    title={title}
    breadcrumb={["Orvix", title]}
    actions={<BackButton onClick={() => location.assign("eventnotification")} />}
  >
    <Note>This page is a preview. Nothing is saved or sent on a schedule.</Note>
    {children}
  </ListPage>
);
