/*
 * Turns a menu entry's label key into icon classes, and such classes into a drawing. The class
 * string links the two tables: "menu_alerts" gives "newicon-alerts", which MenuIcon draws as a
 * bell.
 */
import {
  IconAddressBook,
  IconAdjustments,
  IconArrowsExchange,
  IconBell,
  IconBuildingCommunity,
  IconChartBar,
  IconCubePlus,
  IconDots,
  IconFileText,
  IconHelpCircle,
  IconHome,
  IconInbox,
  IconLayoutDashboard,
  IconLink,
  IconLogout,
  IconMessages,
  IconPencilPlus,
  IconRoute,
  IconSend,
  IconSettings,
  IconUser,
  IconUsers,
  IconUsersGroup,
} from "@tabler/icons-react";

/** The class of an entry's icon by its label key. Other screens find icons by these classes. */
const classes: Record<string, string> = {
  menu_dashboard: "newicon-dashboard",
  Administration: "newicon-administration",
  user_list: "newicon-usersetup",
  menu_alerts: "newicon-alerts",
  menu_inbox: "newicon-inbox",
  menu_incident_report: "newicon-report_incident",
  menu_messages: "newicon-messages",
  menu_configure: "fa fa-sliders fa-dashboard",
  menu_matrel: "fa fa-cubes fa-dashboard",
  menu_reachout: "fa fa-file-o",
  menu_help_desk: "fa fa-question-circle",
  menu_reports: "fa fa-file-text-o",
  menu_analysis: "fa fa-bar-chart",
  menu_customers: "fa fa-address-book",
};
/**
 * A key without an entry gives an empty string, so callers need not handle undefined.
 */
export const getLabelFaClass = (labelKey: string) => classes[labelKey] ?? "";

/**
 * Keys are whole class strings, matched exactly, so "fa fa-sliders fa-dashboard" must have the
 * same order and spacing in both tables. A class changed in one table alone falls back to the
 * dots.
 */
const drawings: Record<string, typeof IconHome> = {
  "newicon-dashboard": IconLayoutDashboard,
  "newicon-administration": IconBuildingCommunity,
  "newicon-usersetup": IconUsersGroup,
  "newicon-alerts": IconBell,
  "fa fa-bar-chart": IconChartBar,
  "fa fa-address-book": IconAddressBook,
  "newicon-inbox": IconInbox,
  "newicon-report_incident": IconPencilPlus,
  "newicon-messages": IconMessages,
  "newicon-admin": IconSettings,
  "newicon-helpguide": IconRoute,
  "newicon-help": IconHelpCircle,
  "newicon-register_url": IconLink,
  "newicon-switchcompany": IconArrowsExchange,
  "newicon-logout": IconLogout,
  "fa fa-sliders fa-dashboard": IconAdjustments,
  "fa fa-cubes fa-dashboard": IconCubePlus,
  "fa fa-file-o": IconSend,
  "fa fa-question-circle": IconHelpCircle,
  "fa fa-file-text-o": IconFileText,
  "fa fa-users": IconUsers,
  "fa fa-user": IconUser,
  "fa fa-home": IconHome,
};

/**
 * The name also goes on the span as its class, which keeps the icon findable by it. The span is
 * hidden from screen readers, so the title cannot stand in for a text label beside it.
 */
export function MenuIcon({ name, title }: { name: string; title?: string }) {
  const Drawing = drawings[name] ?? IconDots;
  return (
    <span className={`menu-icon ${name}`} title={title} aria-hidden="true">
      <Drawing size={20} stroke={1.7} />
    </span>
  );
}
