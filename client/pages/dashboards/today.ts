/** On this device, as MM/DD/YYYY. */
export const today = () =>
  new Date().toLocaleDateString("en-US", { month: "2-digit", day: "2-digit", year: "numeric" });
