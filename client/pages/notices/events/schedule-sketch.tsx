import type { ReactNode } from "react";
import { ListPage } from "../../../parts/list-page";
import { BackButton } from "../back-button";
import classes from "../notices.module.css";

/** The frame of the two schedule pages. No service stands behind them, and they say so. */
export const ScheduleSketch = ({ title, children }: { title: string; children: ReactNode }) => (
  <ListPage
    title={title}
    breadcrumb={["Orvix", title]}
    actions={<BackButton onClick={() => location.assign("eventnotification")} />}
  >
    <p className={classes.note}>This page is a preview. Nothing is saved or sent on a schedule.</p>
    {children}
  </ListPage>
);
