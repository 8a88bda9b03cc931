/*
 * Serves two forms of place search from one implementation: `route` holds the common course, and a
 * `Form` holds what differs. Without a configured server, or without a text, the built-in
 * `findPlaces` answers; otherwise `askServer` asks the configured one. Either way the form shapes
 * the answer, so pages cannot tell the source by its structure.
 */
import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import {
  type AddressSearchAnswer,
  addressSearchPath,
  type GeocoderAnswer,
  worldGeocoderPath,
} from "../../contract/map-services";
import { limitSender } from "../core/sender";
import type { Service } from "../requests/endpoints";
import type { Position } from "./baked";
import { parameter } from "./map-server";
import { type Found, findPlaces } from "./places";

const earthRadius = 6378137;
/**
 * Spherical Mercator in metres: longitude 180 gives x of about 20037508, and latitude 0 gives y =
 * 0 because the logarithm of 1 is 0. Towards the poles y grows without bound.
 */
const toMercator = ([lon, lat]: Position) => ({
  x: (earthRadius * lon * Math.PI) / 180,
  y: earthRadius * Math.log(Math.tan(Math.PI / 4 + (lat * Math.PI) / 360)),
});

/** The two forms of place search: how each is asked, and how it answers. */
interface Form<Answer> {
  path: string;
  setting: "geocoderUrl" | "addressSearchUrl";
  /**
   * Names the text both in the page's request and in the one to the other server.
   */
  parameter: string;
  method: "GET" | "POST";
  more: Record<string, string>;
  fromPlaces(found: Found[]): Answer;
  /** What pages get of it. Throws where the other server reports a failure. */
  fromServer(answer: Answer & { status?: string }): Answer;
}

const worldGeocoder: Form<GeocoderAnswer> = {
  path: worldGeocoderPath,
  setting: "geocoderUrl",
  parameter: "SingleLine",
  method: "GET",
  more: { outFields: "Loc_name", outSR: "102100", f: "json" },
  fromPlaces: (found) => ({
    candidates: found.map(({ address, score, at }) => ({
      address,
      score,
      location: toMercator(at),
      attributes: { Loc_name: "Places" },
    })),
  }),
  // Only the candidates are passed on, since other fields of the answer could repeat the request.
  fromServer: ({ candidates }) => ({ candidates }),
};

const addressSearch: Form<AddressSearchAnswer> = {
  path: addressSearchPath,
  setting: "addressSearchUrl",
  parameter: "address",
  method: "POST",
  more: {},
  fromPlaces: (found) => ({
    results: found.map(({ address, at: [lng, lat] }) => ({
      formatted_address: address,
      geometry: { location: { lng, lat } },
    })),
  }),
  // This form reports failures in the body, so a good HTTP status is not enough. A missing status
  // counts as "OK", and finding nothing is no failure.
  fromServer: ({ results, status = "OK" }) => {
    if (!["OK", "ZERO_RESULTS"].includes(status)) throw new Error(status);
    return { results };
  },
};

async function askServer<Answer>(form: Form<Answer>, address: string, text: string) {
  const url = new URL(address);
  // `set` keeps the query of the configured address, such as its key, and encodes the text, so an
  // "&" in it cannot start another parameter.
  for (const [name, value] of Object.entries({ ...form.more, [form.parameter]: text }))
    url.searchParams.set(name, value);
  // After 8 seconds the request is aborted and rejects, which `route` turns into a 502 like other
  // failures here.
  const answer = await fetch(url, { method: form.method, signal: AbortSignal.timeout(8000) });
  if (!answer.ok) throw new Error(`Status ${answer.status}`);
  return form.fromServer(await answer.json());
}

function route<Answer>(app: FastifyInstance, service: Service, form: Form<Answer>) {
  const search = async (request: FastifyRequest, reply: FastifyReply) => {
    const text = (parameter(request, form.parameter) ?? "").trim().slice(0, 200);
    const address = service.config.map[form.setting];
    // An empty text is answered here and costs no request to the other server.
    if (!address || !text) return form.fromPlaces(await findPlaces(text));
    return askServer(form, address, text).catch((error: Error) => {
      // Not the whole error: it may hold the address with its key.
      request.log.warn({ setting: form.setting, reason: error.name }, "A place search failed");
      return reply.code(502).send({ error: { code: 502, message: "The place search did not answer." } });
    });
  };
  app.route({
    method: ["GET", "POST"],
    url: `/${form.path}`,
    bodyLimit: 4096,
    // Strangers may search too, and another server may charge for each search.
    handler: (request, reply) => limitSender(service, request, "calls", () => search(request, reply)),
  });
}

export function serveGeocoders(app: FastifyInstance, service: Service) {
  route(app, service, worldGeocoder);
  route(app, service, addressSearch);
}
