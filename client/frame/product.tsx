import mark from "../assets/mark.svg";
import "./product.css";

/** The product's mark and name, at the top of pages and panels. */
export const Product = ({ organisation }: { organisation?: string }) => (
  <p className="product">
    <img src={mark} alt="" width={30} height={30} />
    <span>Quorvane {organisation && <small>{organisation}</small>}</span>
  </p>
);
