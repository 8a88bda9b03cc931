import { cpSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { picturesPath } from "../../contract/roots";
import { writeDurably } from "../core/data-folder";
import { pdfWith } from "../testing/documents";
import { startTestService, type TestService } from "../testing/service";
import { prepareStorage } from "./storage";

let service: TestService;
beforeAll(async () => {
  service = await startTestService({ UPLOAD_MB_PER_DAY: "2" });
});
afterAll(() => service.close());

const inData = (...names: string[]) => join(service.app.service.config.dataDir, ...names);
const stored = (word: string) => readdirSync(inData("files")).filter((name) => name.includes(word));

async function report(loginName: string, file: Buffer, imageFileName = "a") {
  const { userId, call } = await service.as(loginName);
  const asker = { userId, clientId: -1, projectId: -1, languageId: 1 };
  const { categoryList } = await call("restVoxtrelWsUrl", "loadCategoriesList", asker);
  const { incidentLocations } = await call("restVoxtrelWsUrl", "loadIncidentLocationList", asker);
  const { responseCode } = await call("restVoxtrelWsUrl", "savePoiComment", {
    ...asker,
    poiId: "",
    appCommentId: "",
    latitude: "0",
    longitude: "0",
    commentText: "Look",
    anonymusFlag: "O",
    categoryId: categoryList?.[0]?.id ?? 0,
    incidentLocationId: incidentLocations?.[0]?.id ?? 0,
    imageData: file.toString("base64"),
    imageFileName,
  });
  return responseCode;
}

test("a person's uploads end at the day's limit; refused files, other people and plain text are not affected", async () => {
  const document = pdfWith("", 900_000);
  const codes = [];
  for (const file of [Buffer.alloc(900_000), document, document, document, Buffer.alloc(0)])
    codes.push(await report("reporter", file));
  expect(codes).toEqual([415, 100, 100, 429, 100]);
  expect(await report("reporter2", document)).toBe(100);
});

test("a large picture loses its metadata too, and is stored for this user alone", async () => {
  const hex = (text: string) => Buffer.from(text, "hex");
  const [start, comment, scan] = [
    hex("ffd8"),
    hex("fffe00064d617261"),
    Buffer.concat([hex("ffda0002"), Buffer.alloc(600_000, 7), hex("ffd9")]),
  ];
  expect(await report("manager", Buffer.concat([start, comment, scan]), "large")).toBe(100);
  const path = inData("files", stored("large")[0] ?? "");
  expect(readFileSync(path).equals(Buffer.concat([start, scan]))).toBe(true);
  expect([statSync(path).mode & 0o777, statSync(inData("files")).mode & 0o777]).toEqual([0o600, 0o700]);
});

test("what a killed process had not committed is swept; what it had committed or another is writing stays", async () => {
  const { db, files } = service.app.service;
  const file = (name: string) => ({
    data: pdfWith(),
    name,
    sender: { userId: 1 },
  });
  await new Promise(
    (written) => void files.during(db, file("orphan"), () => new Promise(() => written(true))),
  );
  await new Promise(
    (committed) =>
      void files.during(db, file("committed"), (attach) =>
        attach(db)
          .then(committed)
          .then(() => new Promise(() => {})),
      ),
  );
  cpSync(inData("files", stored("orphan")[0] ?? ""), inData("files", "restored from a backup"));
  await files.deleteOrphans(db, 3600_000);
  expect(stored("orphan")).toHaveLength(1);
  await files.deleteOrphans(db, 0);
  expect(["orphan", "committed", "restored"].map((word) => stored(word).length)).toEqual([0, 1, 1]);
  expect(readdirSync(inData("pending-files"))).toEqual([]);
});

test("a write that fails halfway leaves no file", async () => {
  function* failing() {
    yield "the first half";
    throw new Error("ENOSPC");
  }
  await expect(writeDurably(inData("files", "half"), failing() as never)).rejects.toThrow("ENOSPC");
  expect(stored("half")).toEqual([]);
});

test("while the disk is gone nothing is stored beneath it, and reports go without their files", async () => {
  const { db, config } = service.app.service;
  const away = `${config.dataDir}-away`;
  renameSync(config.dataDir, away);
  mkdirSync(config.dataDir);
  const sent = [await report("reporter2", pdfWith(), "lost"), await report("reporter2", Buffer.alloc(0))];
  expect([sent, readdirSync(config.dataDir)]).toEqual([[507, 100], []]);
  await expect(prepareStorage(db, config.dataDir)).rejects.toThrow("Is its disk mounted?");
  rmSync(config.dataDir, { recursive: true });
  renameSync(away, config.dataDir);
  expect(await report("reporter2", pdfWith(), "kept")).toBe(100);
  const [name = ""] = stored("kept");
  rmSync(inData("files", name));
  const { cookie } = await service.as("reporter2");
  const answer = await service.app.inject({
    url: `/${picturesPath}poi/${encodeURIComponent(name)}`,
    headers: { cookie },
  });
  expect([answer.statusCode, answer.body]).toEqual([404, "This file is missing."]);
});
