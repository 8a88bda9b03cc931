/** The way from this page to one that stands beside the folder of the inner pages. */
export const topPage = (name: string) => (location.pathname.includes("/pages/") ? `../${name}` : name);

export const pageName = () => location.pathname.split("/").at(-1) || "index";
