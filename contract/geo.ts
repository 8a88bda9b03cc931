import { type TProperties, Type } from "@sinclair/typebox";
import { bareEndpoint, list, maybe, Text } from "./endpoint";

const text = maybe(Type.String());
const number = maybe(Type.Number());
const position = { lat: number, lon: number };

/** One name, "-1" for all, or several names with a comma after each. */
const Choice = Text(8000);
const imode = maybe(Text(10));
const projectGroupId = maybe(Text(20));

/**
 * Every value of a request is text, and the answer is one named list. Only a refusal carries a code. Whoever is signed
 * in may ask, and finds the rows of the projects whose concerns they see.
 */
function operation<Request extends TProperties, const Name extends string, Item extends TProperties>(
  request: Request,
  name: Name,
  item: Item,
) {
  const items = maybe(list(Type.Object(item)));
  const answer = Type.Object({
    ...({ [name]: items } as Record<Name, typeof items>),
    responseCode: maybe(Type.Integer()),
    responseMessage: text,
  });
  return bareEndpoint("signedIn", Type.Object({ projectId: Text(20), ...request }), answer, {
    bareAnswer: true,
  });
}

const customer = { topic: text, frN: text, laN: text, add: text, ...position };

const operations = {
  getWaterPointDetailsList: operation({ groupName: Choice, imode }, "waterPointsList", {
    grN: text,
    irn: text,
    toCon: number,
    add: text,
    ...position,
  }),
  getBqPointDetailsList: operation({ imode, topicName: Choice, projectGroupId }, "bqPointsList", customer),
  getLoadProfileClusterPointDetailsList: operation(
    { imode, topicName: Choice, projectGroupId, cluster: Choice },
    "loadProfilePointList",
    { ...customer, clu: text },
  ),
  getChurnPointDetailsList: operation({ imode, churnLevel: Choice, projectGroupId }, "churnPointsDetails", {
    chLvl: text,
    cNo: text,
    plTy: text,
    rate: number,
    dwTy: text,
    chPr: number,
    faInc: number,
    faDec: number,
    ...position,
  }),
  /** `customerGroupName` carries the group's id, here and in the list of cities. */
  getDunmereDataPointDetailsList: operation(
    { customerGroupName: Choice, city: Choice },
    "dunmerePointDetails",
    {
      acNo: text,
      frN: text,
      cusN: text,
      cre: number,
      city: text,
      add: text,
      rplan: text,
      ele: number,
      dpay: number,
      bbil: number,
      wcuf: number,
      ...position,
    },
  ),
  getVerranoPointDetailsList: operation(
    { imode, orderyear: Choice, devicename: Choice, leadtype: Choice, repfirm: Choice },
    "verranoPointList",
    { lea: text, sou: text, nac: text, act: number, inv: number, frev: number, rrev: number, ...position },
  ),
  getPalliskPointDetailsList: operation(
    { siteName: Choice, fromDate: Text(20), toDate: Text(20), imode },
    "palliskPointsList",
    {
      id: text,
      firstName: text,
      lastName: text,
      postCode: text,
      totalBookingValue: number,
      partySize10: number,
      notBookFor3Moth: number,
      top10Percentile: number,
      bookingPer1Month: number,
      numberOfBooking: number,
      ...position,
    },
  ),
  getFenmoorDataPointDetailsList: operation({ cjv: Choice, course: Choice }, "fenmoorPointDetails", {
    uid: text,
    stg: text,
    cou: text,
    pri: number,
    dat: text,
    ...position,
  }),

  getGlimmraTopicList: operation({ imode, socialmediatype: Text(20) }, "glimmraTopicList", { topic: text }),
  getWaterGroupNameList: operation({}, "waterGroupNameList", { grN: text }),
  getDunmereCustomerGroupList: operation({}, "dunmerePointDetails", { cusN: text, cusI: number }),
  getDunmereCityList: operation({ customerGroupName: Choice }, "dunmerePointDetails", { city: text }),
  getBqTopicList: operation({ projectGroupId }, "bqTopicList", { topic: text }),
  getChurnLevelList: operation({ projectGroupId }, "churnLevels", { chLvl: text }),
  getOrderYearList: operation({ imode }, "verranoPointList", { oryr: text }),
  getDeviceList: operation({ imode }, "verranoPointList", { dev: text }),
  getLeadTypeList: operation({ imode }, "verranoPointList", { lea: text }),
  /** `lea` holds the firm here. */
  getRepFirmList: operation({ imode }, "verranoPointList", { lea: text }),
  getLoadProfileClusterList: operation({ projectGroupId, topic: Choice }, "loadProfileClusterList", {
    clu: text,
  }),
  getPalliskSiteNameList: operation({}, "palliskSiteNameList", { siteName: text }),
  getFenmoorCjvList: operation({}, "fenmoorPointDetails", { cjv: text }),
  getFenmoorCourseList: operation({ cjv: Choice }, "fenmoorPointDetails", { cou: text }),
};

export type MapOperations = typeof operations;

/** The service has no session key of its own: its folder is part of each name. */
export const inMapFolder = <T extends object>(named: T) =>
  Object.fromEntries(
    Object.entries(named).map(([name, value]) => [`GeoMapConfiguration/${name}`, value]),
  ) as {
    [Name in keyof T & string as `GeoMapConfiguration/${Name}`]: T[Name];
  };

export const geo = { restWsUrl: inMapFolder(operations) };
