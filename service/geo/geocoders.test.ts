/*
 * Tests the place search at two levels: the built-in one directly through `findPlaces`, and the
 * two routes with a local HTTP server that notes what it is asked. The last test gives
 * `readConfig` tile settings that must stop the start.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { addressSearchPath, worldGeocoderPath } from "../../contract/map-services";
import { readConfig } from "../core/config";
import { startTestService } from "../testing/service";
import { findPlaces } from "./places";

// Only the first find counts, and undefined stands for none. The cases cover blanks, case, missing
// accents, English names, beginnings of names, and a country that rules out a place.
test.each([
  ["Bellport, NY", "Bellport, NY, United States"],
  ["90401", "90401 Santa Monica, CA, United States"],
  ["  MALMO ", "Malmö, Sweden"],
  ["paris", "Paris, France"],
  ["Cologne", "Köln, Germany"],
  ["Gothenburg, Sweden", "Göteborg, Sweden"],
  ["Paris, Texas", "Paris, TX, United States"],
  ["Paris, TX, United States", "Paris, TX, United States"],
  ["gloucester uk", "Gloucester, United Kingdom"],
  ["Stockh", "Stockholm, Sweden"],
  ["Sweden", "Sweden"],
  ["Bellport, Sweden", undefined],
  ["Xqzzy", undefined],
  ["", undefined],
])("the built-in search finds %j", async (text, address) => {
  expect((await findPlaces(text))[0]?.address).toBe(address);
});

test("other servers are asked with their keys, which reach neither page nor log", async () => {
  const asked: string[] = [];
  const other = createServer((request, response) => {
    asked.push(`${request.method} ${request.url}`);
    const candidates = [{ address: "1 High St", score: 99, location: { x: 1, y: 2 } }];
    // The GET answer echoes its address with the key, so the test passes only if the route drops
    // fields it does not know. The POST answer reports its failure with status 200.
    response.end(
      JSON.stringify(
        request.method === "GET"
          ? { candidates, echo: request.url }
          : { results: [], status: "REQUEST_DENIED" },
      ),
    );
  });
  // Port 0 lets the system choose a free one, so the address can be built only after this.
  await new Promise<void>((done) => other.listen(0, "127.0.0.1", done));
  const url = `http://127.0.0.1:${(other.address() as AddressInfo).port}/find?key=s3cret`;
  const log: string[] = [];
  const service = await startTestService({ GEOCODER_URL: url, ADDRESS_SEARCH_URL: url }, (line) =>
    log.push(line),
  );
  onTestFinished(async () => {
    other.close();
    await service.close();
  });
  // The text decodes to "1 High St&key=x". It has to go out encoded again, or it would add a
  // second `key`.
  const found = await service.app.inject(`/${worldGeocoderPath}?SingleLine=1+High+St%26key%3Dx`);
  const denied = await service.app.inject({ method: "POST", url: `/${addressSearchPath}?address=Bath` });
  expect([found.json().candidates[0].address, denied.statusCode]).toEqual(["1 High St", 502]);
  // The configured query stays in front, then come the fixed parameters, then the text.
  expect(asked).toEqual([
    "GET /find?key=s3cret&outFields=Loc_name&outSR=102100&f=json&SingleLine=1+High+St%26key%3Dx",
    "POST /find?key=s3cret&address=Bath",
  ]);
  expect(found.body + denied.body + log.join()).not.toContain("s3cret");
});

// The first is no JSON; the others parse and must still be refused, with an error that names the
// setting.
test.each([
  "streets",
  '{"roads": {"url": "https://a.example/{z}/{x}/{y}", "credit": ""}}',
  '{"topo": {"url": "https://a.example/{z}/{x}/{y}"}}',
  '{"topo": {"url": "https://{a-c}.example/{z}/{x}/{y}", "credit": ""}}',
])("MAP_TILES=%s stops the start", (MAP_TILES) =>
  expect(() => readConfig({ MAP_TILES })).toThrow(/MAP_TILES/),
);
