/** In web-mercator metres. */
export interface ClusterPoint {
  x: number;
  y: number;
  attributes: Record<string, unknown>;
  /** Written anew at each grouping. */
  clusterId?: number;
}

export interface Cluster {
  /** From 1, in the order of making. */
  clusterId: number;
  clusterCount: number;
  /** The running mean of the members. */
  x: number;
  y: number;
}

export interface Grouping {
  /** In metres a pixel. */
  resolution: number;
  clusters: Cluster[];
}

/**
 * The clusters' centres by id, filed in a hash table of cells. Cells are a little over twice the reach wide, so the
 * four around a point's nearest corner hold every centre in reach. Typed arrays are several times quicker here than
 * a Map of objects.
 */
class Grid {
  readonly x: Float64Array;
  readonly y: Float64Array;
  /** The first id of each bucket, and the id after each id; 0 ends the list. */
  private readonly first: Int32Array;
  private readonly next: Int32Array;
  private readonly cellSize: number;

  constructor(
    capacity: number,
    private readonly resolution: number,
    private readonly tolerance: number,
  ) {
    this.x = new Float64Array(capacity + 1);
    this.y = new Float64Array(capacity + 1);
    this.first = new Int32Array(2 ** Math.ceil(Math.log2(capacity + 1)));
    this.next = new Int32Array(capacity + 1);
    this.cellSize = resolution * tolerance * 2.001;
  }

  /** The lowest id whose centre is in reach, or 0. */
  firstInReach(x: number, y: number): number {
    const left = Math.floor(x / this.cellSize - 0.5);
    const bottom = Math.floor(y / this.cellSize - 0.5);
    let found = 0;
    for (let cell = 0; cell < 4; cell++) {
      const bucket = this.bucket(left + (cell & 1), bottom + (cell >> 1));
      for (let id = this.first[bucket] as number; id > 0; id = this.next[id] as number) {
        if (found > 0 && id >= found) continue;
        const dx = x - (this.x[id] as number);
        const dy = y - (this.y[id] as number);
        if (Math.sqrt(dx * dx + dy * dy) / this.resolution <= this.tolerance) found = id;
      }
    }
    return found;
  }

  add(id: number, x: number, y: number) {
    this.x[id] = x;
    this.y[id] = y;
    this.link(id, this.bucketOf(id));
  }

  move(id: number, x: number, y: number) {
    const from = this.bucketOf(id);
    this.x[id] = x;
    this.y[id] = y;
    const to = this.bucketOf(id);
    if (from === to) return;
    this.unlink(id, from);
    this.link(id, to);
  }

  /** Cells far apart may share a bucket: the distance decides. */
  private bucket(column: number, row: number) {
    return (column + Math.imul(row, 0x9e3779b1)) & (this.first.length - 1);
  }

  private bucketOf(id: number) {
    const column = Math.floor((this.x[id] as number) / this.cellSize);
    return this.bucket(column, Math.floor((this.y[id] as number) / this.cellSize));
  }

  private link(id: number, bucket: number) {
    this.next[id] = this.first[bucket] as number;
    this.first[bucket] = id;
  }

  private unlink(id: number, bucket: number) {
    const after = this.next[id] as number;
    let before = this.first[bucket] as number;
    if (before === id) {
      this.first[bucket] = after;
      return;
    }
    while (this.next[before] !== id) before = this.next[before] as number;
    this.next[before] = after;
  }
}

/**
 * Groups points in the order of their arrival. A point joins the first cluster made whose centre is within
 * `tolerance` pixels, not the nearest, or else founds one.
 */
export function group(points: ClusterPoint[], resolution: number, tolerance: number): Grouping {
  const grid = new Grid(points.length, resolution, tolerance);
  const counts = new Int32Array(points.length + 1);
  let made = 0;
  for (const point of points) {
    const { x, y } = point;
    const id = grid.firstInReach(x, y) || ++made;
    const count = counts[id] as number;
    if (count === 0) grid.add(id, x, y);
    else {
      const meanX = (x + (grid.x[id] as number) * count) / (count + 1);
      grid.move(id, meanX, (y + (grid.y[id] as number) * count) / (count + 1));
    }
    counts[id] = count + 1;
    point.clusterId = id;
  }
  const clusters: Cluster[] = [];
  for (let id = 1; id <= made; id++)
    clusters.push({
      clusterId: id,
      clusterCount: counts[id] as number,
      x: grid.x[id] as number,
      y: grid.y[id] as number,
    });
  return { resolution, clusters };
}
