import { phone } from "../../common/phone";
import { session } from "../../common/stores";

/** Where the phone is, for the pages after sign-in. It may come later, or never. */
export function keepPosition() {
  const keep = (latitude: number | string, longitude: number | string) => {
    session.set("latitude", latitude);
    session.set("longitude", longitude);
  };
  keep("0.00", "0.00");
  // A browser would ask for permission before anybody has signed in.
  if (phone().platform === "web") return;
  phone()
    .position()
    .then(({ latitude, longitude }) => keep(latitude, longitude), console.log);
}
