/** It prints what stands on the screen, without a chance to follow the paper's width. */
export const isFirefox = () => CSS.supports("-moz-appearance", "none");

/** About that of a page between its margins: of a wider drawing the labels could not be read. */
export const paperWidth = 640;
