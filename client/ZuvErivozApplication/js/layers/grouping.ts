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
  readonly clusterId: number;
  clusterCount: number;
  /** The running mean of the members. */
  x: number;
  y: number;
  /** Its cell in the grid, and the next cluster of that cell. */
  cell: number;
  next: Cluster | undefined;
}

/** Cells far apart may share a key: the distance decides. */
const cellKey = (column: number, row: number) => ((column & 0x7fff) << 15) | (row & 0x7fff);

/**
 * Groups points in the order of their arrival. A point joins the first cluster made whose centre is within reach, not
 * the nearest, or else founds one. Cells are a little over twice the reach wide, so the four around a point's nearest
 * corner hold every centre in reach.
 */
export class Grouping {
  readonly clusters: Cluster[] = [];
  private readonly cells = new Map<number, Cluster | undefined>();
  private readonly cellSize: number;

  /** `resolution` is in metres a pixel, `tolerance` in pixels. */
  constructor(
    readonly resolution: number,
    private readonly tolerance: number,
  ) {
    this.cellSize = resolution * tolerance * 2.001;
  }

  add(point: ClusterPoint) {
    const cluster = this.firstInReach(point.x, point.y);
    if (!cluster) return this.found(point);
    const count = cluster.clusterCount;
    cluster.x = (point.x + cluster.x * count) / (count + 1);
    cluster.y = (point.y + cluster.y * count) / (count + 1);
    cluster.clusterCount = count + 1;
    point.clusterId = cluster.clusterId;
    if (this.cellOf(cluster) === cluster.cell) return;
    this.unfile(cluster);
    this.file(cluster);
  }

  private firstInReach(x: number, y: number): Cluster | undefined {
    const left = Math.floor(x / this.cellSize - 0.5);
    const bottom = Math.floor(y / this.cellSize - 0.5);
    let first: Cluster | undefined;
    for (let column = left; column <= left + 1; column++)
      for (let row = bottom; row <= bottom + 1; row++)
        for (let other = this.cells.get(cellKey(column, row)); other; other = other.next) {
          if (first && other.clusterId > first.clusterId) continue;
          const dx = x - other.x;
          const dy = y - other.y;
          if (Math.sqrt(dx * dx + dy * dy) / this.resolution <= this.tolerance) first = other;
        }
    return first;
  }

  private found(point: ClusterPoint) {
    point.clusterId = this.clusters.length + 1;
    const cluster = {
      clusterId: point.clusterId,
      clusterCount: 1,
      x: point.x,
      y: point.y,
      cell: 0,
      next: undefined,
    };
    this.clusters.push(cluster);
    this.file(cluster);
  }

  private cellOf({ x, y }: Cluster) {
    return cellKey(Math.floor(x / this.cellSize), Math.floor(y / this.cellSize));
  }

  private file(cluster: Cluster) {
    cluster.cell = this.cellOf(cluster);
    cluster.next = this.cells.get(cluster.cell);
    this.cells.set(cluster.cell, cluster);
  }

  private unfile(cluster: Cluster) {
    let before = this.cells.get(cluster.cell);
    if (before === cluster) return void this.cells.set(cluster.cell, cluster.next);
    while (before && before.next !== cluster) before = before.next;
    if (before) before.next = cluster.next;
  }
}

export function group(points: ClusterPoint[], resolution: number, tolerance: number): Grouping {
  const grouping = new Grouping(resolution, tolerance);
  for (const point of points) grouping.add(point);
  return grouping;
}
