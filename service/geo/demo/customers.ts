/*
 * Invents customers, meters, leads, bookings and applicants as map rows. The functions take the
 * shared tools and return rows without storing them; apart from the meters, the points are
 * scattered around real towns. Values that have to agree, such as a booking count and its flags,
 * are derived from one draw. All draws come from one random sequence, so one draw more or less
 * changes the rows invented after it.
 */
import { layerPath } from "../../../contract/map-services";
import { daysAgo } from "../../core/days";
import { times } from "../../core/seeded-random";
import type { Position } from "../baked";
import { pointLayers } from "../layers";
import { britain, grade, gradient, inBox, point, round, row, type Tools, unitedStates } from "./tools";

const seasons = ["Fall", "Winter", "Spring", "Summer"];
const profiles = ["Evening peak", "Morning peak", "Flat", "Night load", "Weekend"];

export function topicCustomers(t: Tools) {
  // A box over eastern and central Texas and its neighbours; the country keeps out Mexican towns.
  const towns = t.towns(70, inBox([-101, 28.5, -92, 34], "US"));
  const customers = (projectId: number, count: number, topics: string[]) =>
    times(count, (i) => {
      const town = t.pickEarly(towns);
      const topic = i % topics.length;
      // Ties the profile loosely to the topic, so that the topics differ when they are compared.
      // Topic 3 with a draw of 1 gives index 4, "Weekend"; the remainder wraps a sum of 5 round to
      // the first profile.
      const clu = profiles[(topic + t.int(0, 2)) % profiles.length];
      const attributes = {
        topic: topics[topic],
        frN: t.firstName(),
        laN: t.lastName(),
        add: `${t.street()}, ${town.name}`,
        clu,
      };
      return row(pointLayers.topicCustomers.name, projectId, attributes, point(t.near(town)));
    });
  return [
    ...customers(107, 2800, seasons),
    ...customers(109, 400, ["1", "2", "3", "4"]),
    ...customers(113, 400, seasons),
  ];
}

const churnLevels = ["Very Low", "Low", "Medium", "High", "Very High"];

export function churn(t: Tools) {
  const towns = t.towns(120, (town) => town.state === "TX");
  // The gradient makes regions of high and low risk, and the noise blurs their edges. The result
  // can leave the range from 0 to 1: 0.9 with a noise of 0.35 may reach 1.25.
  const risk = (at: Position, noise: number) => gradient(at, 0.9) + t.between(-noise, noise);
  // The first five shares are 0.1, 0.3, 0.5, 0.7 and 0.9, which fall into the five levels in turn.
  // The others are held between 0.01 and 0.99, so that the probability stays believable and the
  // ranges for faInc and faDec never become empty.
  const customers = times(800, (i) => {
    const at = t.near(t.pickEarly(towns));
    // The first five put the levels into their order in the list.
    const share = i < 5 ? i / 5 + 0.1 : Math.max(0.01, Math.min(0.99, risk(at, 0.35)));
    const attributes = {
      chLvl: grade(churnLevels, share),
      cNo: String(4100200 + i * 7),
      plTy: t.pick(["Fixed 12", "Fixed 24", "Variable", "Prepaid"]),
      rate: round(t.between(0.09, 0.17), 4),
      dwTy: t.pick(["Single family", "Apartment", "Townhouse"]),
      chPr: round(share, 4),
      faInc: round(t.between(0, share), 4),
      faDec: round(t.between(0, 1 - share), 4),
    };
    return row(pointLayers.churnCustomers.name, 108, attributes, point(at));
  });
  // Areas use the same risk as the customers, with less noise, so that an area tends to match the
  // points in it. No limits are needed here, as grade holds its index within the list.
  const areas = t.areas.texas.map(({ zip, at, geometry }) =>
    row(
      layerPath("churnAreas"),
      108,
      { ChurnLevel: grade(churnLevels, risk(at, 0.12)), ZIP: zip, State: "TX" },
      geometry,
    ),
  );
  return [...customers, ...areas];
}

/** In Fredericksburg, Texas, whose two main streets run diagonally. */
export function meters(t: Tools) {
  return times(480, (i) => {
    const grN = t.pickEarly(["Residential", "Commercial", "Irrigation", "Municipal"]);
    // The product of two draws stays between -1 and 1 and gathers the meters towards the middle of
    // the town.
    const along = t.between(-1, 1) * t.between(0.4, 1);
    // Steps of a fifth put the meters into parallel rows. Commercial ones stay within 0.2 of the
    // main street, the others spread to 0.7.
    const across = (t.int(-5, 5) / 5) * (grN === "Commercial" ? 0.2 : 0.7);
    // Turns the two street directions into degrees: "along" runs south-east and "across"
    // north-east. An along of 1 and an across of 0 give -98.863, 30.269.
    const at: Position = [-98.874 + along * 0.011 + across * 0.007, 30.276 - along * 0.007 + across * 0.006];
    const toCon = t.int(900, 9000) * (grN === "Residential" ? 1 : 6);
    return row(
      pointLayers.meters.name,
      112,
      { grN, irn: String(730000 + i * 13), toCon, add: t.street() },
      point(at),
    );
  });
}

export function leads(t: Tools) {
  const towns = t.towns(160, unitedStates);
  const home = t.towns(25, inBox([-76, 40, -73, 41.5], "US"));
  // Four years as text, the current one last: i = 3 adds -3 + 3 = 0.
  const years = times(4, (i) => String(new Date().getFullYear() - 3 + i));
  return times(1500, (i) => {
    const attributes = {
      oryr: years[i % 4],
      dev: t.pick(["Gateway 200", "Sensor Mini", "Tracker Pro"]),
      lea: t.pickEarly(["Inbound", "Referral", "Trade show", "Cold call"]),
      repFirm: t.pick(["Aldergate Sales", "Northfork Partners", "O'Dell & Sons"]),
      sou: t.pick(["Web", "Phone", "Partner"]),
      nac: t.pick(["Yes", "No"]),
      act: t.int(1, 60),
      inv: t.int(5, 90),
      frev: t.int(5, 70),
      rrev: t.int(5, 120),
    };
    // Two leads in five lie around the 25 home towns near New York. As 4 and 5 share no factor,
    // that portion is the same for all four years.
    return row(pointLayers.leads.name, 119, attributes, point(t.near(t.pickEarly(i % 5 < 2 ? home : towns))));
  });
}

export function bookings(t: Tools) {
  const sites = t.towns(
    5,
    (town) => britain(town) && /^(Gloucester|Birmingham|Coventry|Worcester|Northampton)$/.test(town.name),
  );
  return sites.flatMap((site) => {
    const [lon, lat] = site.at;
    // No country is needed for a box this small. A degree of longitude is shorter than one of
    // latitude here, hence the wider reach to the east and west.
    const around = t.towns(30, inBox([lon - 0.5, lat - 0.2, lon + 0.5, lat + 0.3]));
    const centre = { CENTRE: `${site.name} Centre`, ADDRESS: `${t.street()}, ${site.name}` };
    const customers = times(site.name === "Gloucester" ? 260 : 120, (i) => {
      // Drawn once, because the value and both flags follow from it: 28 bookings set both flags,
      // 21 to 27 set just the monthly one.
      const numberOfBooking = t.int(1, 30);
      const attributes = {
        id: `${site.name.slice(0, 3).toUpperCase()}${1000 + i}`,
        siteName: site.name,
        firstName: t.firstName(),
        lastName: t.lastName(),
        postCode: `${site.name.slice(0, 2).toUpperCase()}${t.int(1, 20)} ${t.int(1, 9)}${t.pick(["AB", "DQ", "HX", "RW"])}`,
        totalBookingValue: round(numberOfBooking * t.between(25, 90)),
        partySize10: t.flag(0.3),
        notBookFor3Moth: t.flag(0.45),
        top10Percentile: Number(numberOfBooking > 27),
        bookingPer1Month: Number(numberOfBooking > 20),
        numberOfBooking,
      };
      return row(
        pointLayers.bookings.name,
        136,
        attributes,
        point(t.near(t.pickEarly(around))),
        t.dayBetween("2014-06-02", daysAgo(2)),
      );
    });
    // The centre stands a little beside the middle of its town, so the customers' points do not
    // cover it, and it has no date, unlike the bookings.
    return [row(layerPath("centres"), 136, centre, point([lon + 0.01, lat - 0.01])), ...customers];
  });
}

/**
 * The order sets the frequencies, not a sequence of stages: pickEarly favours the front, and the
 * first of these seven gets about 46 in 100.
 */
const stages = ["Stage 1", "Not started", "Stage 2", "Marketing", "Stage 3", "Admin", "No stage recorded"];
const courses = ["Accounting", "Business Management", "Computing", "Law", "Nursing", "Psychology"];

export function applicants(t: Tools) {
  const [home, abroad] = [t.towns(60, britain), t.towns(150, inBox([-110, 4, 85, 56]))];
  return times(900, (i) => {
    // Links the cjv value with the courses: group 1 has "1/2" and courses from index 1 to 3. The
    // highest sum, 3 + 2, is the last index of the courses.
    const group = i % 4;
    const attributes = {
      uid: `A${52000 + i * 3}`,
      cjv: ["1/1", "1/2", "2/1", "2/2"][group],
      cou: courses[group + t.int(0, 2)],
      stg: t.pickEarly(stages),
      pri: round(t.between(1, 5)),
      dat: t.pick(["Within 3 months", "In 3 to 6 months", "Next year"]),
    };
    return row(
      pointLayers.applicants.name,
      137,
      attributes,
      point(t.near(t.flag(0.45) ? t.pickEarly(home) : t.pick(abroad))),
    );
  });
}
