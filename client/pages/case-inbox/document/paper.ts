/** Whatever stands on a page. Measures are points from its top left corner; a text stands on its `y`. */
export type Mark =
  | { kind: "text"; x: number; y: number; text: string; size: number; color: string }
  | { kind: "line"; x: number; y: number; toX: number; toY: number; color: string; width: number }
  | { kind: "box"; x: number; y: number; width: number; height: number; fill: string; edge: string }
  | { kind: "picture"; x: number; y: number; side: number; address: string };

export const pageSize = { width: 595.28, height: 841.89 };
/** Nothing stands lower. */
export const foot = pageSize.height - 10;

/** The pages of a document while it is written, and how far down the last one is filled. */
export class Paper {
  readonly pages: Mark[][] = [[]];
  constructor(public y: number) {}

  add(...marks: Mark[]) {
    this.pages.at(-1)?.push(...marks);
  }

  turn(top = 10) {
    this.pages.push([]);
    this.y = top;
  }

  /** Goes down to where something of this height ends; on a new page when this one is full. */
  advance(height: number, top = 10) {
    if (this.y + height >= foot) this.turn(top);
    this.y += height;
  }

  /** Turns the page for what should stay together, unless no page could hold it. */
  keepTogether(height: number, top = 10) {
    if (this.y + height >= foot && top + height < foot) this.turn(top);
  }
}
