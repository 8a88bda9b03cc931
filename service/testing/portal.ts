import { SignJWT } from "jose";

export const portalKey = "a key of thirty-two characters, or more";

/** A token as the HR portal signs it. */
export const portalToken = (claims: Record<string, unknown>, key = portalKey) =>
  new SignJWT({ sub: "reporter", jti: "1", region: "emea", ...claims })
    .setProtectedHeader({ alg: "HS256" })
    .setIssuedAt(claims.iat as number)
    .setExpirationTime("5m")
    .sign(new TextEncoder().encode(key));
