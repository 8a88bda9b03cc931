/** The relative address of a top-level page. */
export const topPage = (name: string) => (location.pathname.includes("/pages/") ? `../${name}` : name);
