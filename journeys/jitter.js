import { Server } from "node:http";

// Loaded into the service before it starts: requests wait at random, so that they overtake one another.
const longest = Number(process.env.JOURNEY_JITTER);
const { emit } = Server.prototype;

Server.prototype.emit = function (event, ...args) {
  if (event !== "request") return emit.call(this, event, ...args);
  // A page loads dozens of files, so only a few of them wait long.
  const share = args[0].method === "GET" ? Math.random() ** 8 : Math.random();
  setTimeout(() => emit.call(this, event, ...args), longest * share);
  return true;
};
