import { readFile } from "node:fs/promises";
import { promisify } from "node:util";
import { gunzip } from "node:zlib";
import type { Geometry } from "../../contract/map-services";

export const readBaked = (name: string) => readFile(new URL(`data/${name}`, import.meta.url));
const readText = async (name: string) => (await promisify(gunzip)(await readBaked(name))).toString();
export const readBakedJson = async <T>(name: string) => JSON.parse(await readText(name)) as T;

/** Read at the first use and then held: a service whose maps nobody opens holds none of it. */
export function once<T>(read: () => Promise<T>): () => Promise<T> {
  let value: Promise<T> | undefined;
  return () => {
    value ??= read();
    return value;
  };
}

export type Position = [lon: number, lat: number];

/** A town or a postal code. */
export interface Place {
  name: string;
  /** In the United States only. */
  state: string;
  country: string;
  at: Position;
  population: number;
  /** How far around a town no shore runs, in degrees. */
  clearance: number;
  /** Of a postal code. */
  city?: string;
}

/** The towns, the largest first, and then the postal codes. */
export async function readPlaces(limit?: number): Promise<Place[]> {
  return (await readText("places.tsv.gz")).split("\n", limit).map((line) => {
    const [name = "", state = "", country = "", lon, lat, population, clearance, city] = line.split("\t");
    const at: Position = [Number(lon), Number(lat)];
    return {
      name,
      state,
      country,
      at,
      population: Number(population),
      clearance: Number(clearance) / 100,
      city,
    };
  });
}

export type Area = Extract<Geometry, { type: "MultiPolygon" }>;

export interface PostalArea {
  zip: string;
  city: string;
  county: string;
  at: Position;
  geometry: Area;
}

export type Areas = Record<"longIsland" | "santaMonica" | "texas", PostalArea[]> & {
  states: { name: string; code: string; geometry: Area }[];
};

export const readAreas = () => readBakedJson<Areas>("areas.json.gz");

export const readCountries = () =>
  readBakedJson<{ name: string; at: Position; geometry: Area | null }[]>("countries.json.gz");
