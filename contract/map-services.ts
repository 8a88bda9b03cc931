/** Below the server's address: where the map services, the place searches and the built-in basemap answer. */
export const mapServicesPath = "arcgis/rest/services/";
export const worldGeocoderPath = `${mapServicesPath}World/GeocodeServer/findAddressCandidates`;
export const addressSearchPath = "maps/api/geocode/json";
export const basemapPath = "basemap/";

/** The map pages that a project's dashboard can show. The first shows its located concerns. */
export const mapPages = [
  ...([
    "Glimmra",
    "Brelton",
    "LoadProfile",
    "Dunmere_Brelton",
    "ZdDashboard",
    "ZuvErivoz",
    "Pallisk",
  ] as const),
  ...([
    "fenmoor",
    "FacilityLocation",
    "Mortgage",
    "MotorInsuranceUK",
    "WyqLocation",
    "defaultGeoMap",
  ] as const),
] as const;
export type MapPage = (typeof mapPages)[number];
export const mapPageFile = (page: MapPage) => `${page}.html`;

/** The map services. Each holds one or more numbered layers. */
const mapServices = {
  countries: "US_boundary/world_map",
  worldBoundary: "Fenmoor/Fm_WorldBoundary",
  projectCountry: "Map_config/Map_config",
  layerConfiguration: "Map_config/GeoMapLayer_config",
  twitter: "geo_tweet_one_map/Twitter",
  twitterSample: "geo_tweet_one_map/Twitter_sample",
  facebook: "geo_tweet_one_map/Facebook",
  youtube: "geo_tweet_one_map/Youtube",
  trackedPosts: "PoiTracker/PoiTracker",
  concerns: "Sweden/Voxtrel_swdn",
  centres: "Pallisk_Project/pallisk_locations",
  churnAreas: "Brelton/brelton_max_churnlvl",
  energyAreas: "Brelton/dunmere_zip_poly",
  customerAreas: "Brelton/dunmere_ClusterLocation",
  satisfaction: "Brelton/dunmere_CSI_Distribution_New",
  dotDensity: "Brelton/dunmere_DotDensity_PD",
  customerCalls: "Brelton/dunmere_CustomerCalls",
  clusterLocation: "Brelton/dunmere_ClusterLocation_New",
  operatorRecords: "Tarnwick/Tarnwick_data",
  operatorLocations: "Tarnwick/Tarnwick_data_test",
  facilities: "temp_services/Facility",
  quillmarFacilities: "QuillmarThrumwell/QuillmarThrumwell",
  mortgage: "Mortgage/Mortgage_Santa_Monica1",
  motorIncidents: "Car_Insurance/MotorInsuranceUK",
  offices: "Wyq_Project/Wyq",
} as const;

export type MapService = keyof typeof mapServices;

/** A layer's address below `mapServicesPath`, and its name in the table `map_feature`. */
export const layerPath = (service: MapService, sublayer = 0) =>
  `${mapServices[service]}/MapServer/${sublayer}`;

/** The counts that the dot-density layers hold for each postal area. */
export const billingProgrammes = ["eLert", "DirectPay", "BalancedBilling", "WebCF"];
export const recommendations = ["DR", "EE", "PEAKDEMAND"];
export const collections = ["CGI", "FN", "LM", "OTH", "PAY", "PM", "UNL"];

export const householdFields = [
  "HouseholdsPerZipcode",
  "PersonsPerHousehold",
  "AverageHouseValue",
  "IncomePerHousehold",
];
export const householdPrefix = "Zip_Household_csv_";

export type Attributes = Record<string, unknown>;

/** GeoJSON, in degrees. */
export type Geometry =
  | { type: "Point"; coordinates: number[] }
  | { type: "Polygon"; coordinates: number[][][] }
  | { type: "MultiPolygon"; coordinates: number[][][][] };

export interface MapFeature {
  type: "Feature";
  id: number;
  properties: Attributes;
  geometry: Geometry | null;
}

export type QueryAnswer =
  { type: "FeatureCollection"; features: MapFeature[] } | { error: { code: number; message: string } };

export interface GeocoderAnswer {
  /** The best first. Locations are in web-mercator metres. */
  candidates: {
    address: string;
    score: number;
    location: { x: number; y: number };
    attributes: { Loc_name?: string };
  }[];
}

export interface AddressSearchAnswer {
  results: { formatted_address: string; geometry?: { location: { lng: number; lat: number } } }[];
}

export const basemapNames = [
  "streets",
  "satellite",
  "hybrid",
  "national-geographic",
  "topo",
  "oceans",
  "dark-gray",
  "gray",
] as const;
export type BasemapName = (typeof basemapNames)[number];

/** What the map pages are told of the deployment. */
export interface MapDeployment {
  /** Tile servers in place of the built-in basemap. */
  tiles: Partial<Record<BasemapName, { url: string; credit: string }>>;
  /** Where the client's logo on a map leads. */
  logoLink?: string;
}
