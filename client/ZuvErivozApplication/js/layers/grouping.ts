/** In web-mercator metres. */
interface Place {
  x: number;
  y: number;
}

export interface ClusterPoint extends Place {
  attributes: Record<string, unknown>;
  /** Written anew at each grouping. */
  clusterId?: number;
}

/** Stands at the running mean of its members. */
export interface Cluster extends Place {
  /** From 1, in the order of making. */
  clusterId: number;
  clusterCount: number;
}

/** From one column of cells to the next, with room for all rows between them. */
const column = 2 ** 26;

/** Clusters by the cell that they stand in: a map may have 10,000, and each point asks which are in reach. */
class Cells {
  private readonly clusters = new Map<number, Cluster[]>();
  /** A little over twice the reach: the four cells around a point's nearest corner hold all that are in reach. */
  private readonly size: number;

  constructor(
    private readonly resolution: number,
    private readonly tolerance: number,
  ) {
    this.size = resolution * tolerance * 2.001;
  }

  private key = ({ x, y }: Place, shift = 0) =>
    Math.floor(x / this.size - shift) * column + Math.floor(y / this.size - shift);

  add(cluster: Cluster) {
    const key = this.key(cluster);
    const cell = this.clusters.get(key);
    if (cell) cell.push(cluster);
    else this.clusters.set(key, [cluster]);
  }

  remove(cluster: Cluster) {
    const cell = this.clusters.get(this.key(cluster)) ?? [];
    cell.splice(cell.indexOf(cluster), 1);
  }

  firstInReach(point: Place): Cluster | undefined {
    const corner = this.key(point, 0.5);
    let first: Cluster | undefined;
    for (const key of [corner, corner + 1, corner + column, corner + column + 1])
      for (const cluster of this.clusters.get(key) ?? []) {
        if (first && first.clusterId < cluster.clusterId) continue;
        const [dx, dy] = [point.x - cluster.x, point.y - cluster.y];
        if (Math.sqrt(dx * dx + dy * dy) / this.resolution <= this.tolerance) first = cluster;
      }
    return first;
  }
}

/**
 * Groups points in the order of their arrival. A point joins the first cluster made that stands within `tolerance`
 * pixels, not the nearest, or else founds one.
 */
export function group(points: ClusterPoint[], resolution: number, tolerance: number): Cluster[] {
  const clusters: Cluster[] = [];
  const cells = new Cells(resolution, tolerance);
  for (const point of points) {
    let cluster = cells.firstInReach(point);
    if (cluster) cells.remove(cluster);
    else {
      cluster = { clusterId: clusters.length + 1, clusterCount: 0, x: 0, y: 0 };
      clusters.push(cluster);
    }
    const count = cluster.clusterCount++;
    cluster.x = (point.x + cluster.x * count) / (count + 1);
    cluster.y = (point.y + cluster.y * count) / (count + 1);
    cells.add(cluster);
    point.clusterId = cluster.clusterId;
  }
  return clusters;
}
