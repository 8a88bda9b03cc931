import { Type } from "@sinclair/typebox";
import { wayOn } from "./credentials";
import { endpoint, Id, limitedAs, maybe, Text } from "./endpoint";

const Name = Text(100);
const Address = Text(200);
const LargeNumber = Type.Integer({ minimum: 0, maximum: Number.MAX_SAFE_INTEGER });
const { reads, signUps } = limitedAs;

export const signUp = {
  registrationWsUrl: {
    /** The client code of a sign-up link is the organisation's name. */
    validateClientCode: endpoint("public", { companyName: Text(2000) }, { result: Type.Boolean() }, reads),
    /** Answers 201. True means taken. A password that would be refused is refused here, before a code is mailed. */
    validforcompnameemail: endpoint(
      "public",
      {
        emailId: Address,
        companyName: Text(),
        firstName: maybe(Name),
        lastName: maybe(Name),
        password: maybe(Text()),
      },
      {
        validCompEmailDetails: Type.Object({ companyname: Type.Boolean(), emailid: Type.Boolean() }),
        ...wayOn,
      },
      reads,
    ),
    /**
     * Needs the proof of the mailbox. Answers 201, or 200 for a taken address and 204 for a taken name. The gender,
     * language and postal address that the page sends are fixed texts, and are not read.
     */
    register: endpoint(
      "public",
      {
        emailId: Address,
        companyName: Name,
        firstName: Name,
        lastName: Name,
        mobileNumber: LargeNumber,
        password: Text(),
        /** "India", "USA", or the two letters of another. */
        country: Name,
        /** Of the browser; it counts where it is one of the country's. */
        timeZone: maybe(Name),
        registerType: Type.Union([
          Type.Literal("E"),
          Type.Literal("S"),
          Type.Literal("I"),
          Type.Literal("C"),
        ]),
        languageId: maybe(Id),
      },
      wayOn,
      signUps,
    ),
  },
  restConfigurationWsUrl: {
    /**
     * Without a password, one is mailed. With a password but no proof of the mailbox, the account is made when the
     * mailed link is opened. 200 is a taken address. The gender that pages send is a fixed text, and is not read.
     */
    savePoiStakeHolder: endpoint(
      "public",
      {
        vclientCode: maybe(Text(2000)),
        /** The company to join; without a known one, the first. */
        projectId: maybe(Id),
        poi: Type.Object({
          firstName: Name,
          middleName: Name,
          lastName: Name,
          email: Address,
          userLoginPassword: maybe(Text()),
          cellPhone: maybe(Text(40)),
        }),
        languageId: maybe(Id),
      },
      { awaitsLink: maybe(Type.Boolean()), ...wayOn },
      signUps,
    ),
  },
  restAccountWsUrl: {
    /** The id 0 makes a new enquiry. Knowing another id is the right to change that enquiry. */
    saveUpdateUserAccountDetails: endpoint(
      "public",
      {
        voxtrelEnquiry: Type.Object({
          voxtrelEnquiryId: LargeNumber,
          userEmailId: Address,
          userName: Text(200),
          userPhoneNumber: Text(40),
          schoolName: Text(200),
          schoolAddres: Text(200),
          userPosition: Text(200),
        }),
      },
      { voxtrelEnquiryId: LargeNumber },
      signUps,
    ),
  },
};
