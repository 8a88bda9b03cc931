import type { ClusterPoint } from "./grouping";

/** The rule of `group` without its grid: what tests and the benchmark hold it against. No page loads it. */
export function groupPlainly(points: ClusterPoint[], resolution: number, tolerance: number) {
  const clusters: { x: number; y: number; clusterCount: number; clusterId: number }[] = [];
  const ids = points.map(({ x, y }) => {
    for (const cluster of clusters) {
      const [dx, dy, count] = [x - cluster.x, y - cluster.y, cluster.clusterCount];
      if (Math.sqrt(dx * dx + dy * dy) / resolution > tolerance) continue;
      cluster.x = (x + cluster.x * count) / (count + 1);
      cluster.y = (y + cluster.y * count) / (count + 1);
      cluster.clusterCount++;
      return cluster.clusterId;
    }
    return clusters.push({ x, y, clusterCount: 1, clusterId: clusters.length + 1 });
  });
  return { clusters, ids };
}
