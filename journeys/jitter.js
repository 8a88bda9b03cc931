import { Server } from "node:http";

// Loaded into the service before it starts: requests wait at random, so that they overtake one another.
const longest = Number(process.env.JOURNEY_JITTER);
const { emit } = Server.prototype;

Server.prototype.emit = function (event, ...args) {
  if (event !== "request") return emit.call(this, event, ...args);
  // Most wait little and a few long, as on a real network.
  setTimeout(() => emit.call(this, event, ...args), longest * Math.random() ** 4);
  return true;
};
