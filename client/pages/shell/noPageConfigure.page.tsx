import { openInnerPage } from "../../frame/inner-page";
import "./under-construction.css";

/** For menu entries whose page does not exist, or not yet. */
function UnderConstruction() {
  return (
    <section className="under-construction">
      <svg viewBox="0 0 240 150" role="img" aria-label="Under Construction">
        <title>Under Construction</title>
        <path d="M20 130h200" stroke="#b6c5ca" strokeWidth="4" strokeLinecap="round" />
        <path d="M58 130 74 62m92 68-16-68" stroke="#0f3d4c" strokeWidth="7" strokeLinecap="round" />
        <rect x="40" y="52" width="160" height="30" rx="6" fill="#ffd9a0" />
        <path d="m62 82 22-30h20L82 82Zm44 0 22-30h20l-22 30Zm44 0 22-30h20l-22 30Z" fill="#0f6478" />
        <circle cx="72" cy="36" r="11" fill="#f2a65a" />
        <circle cx="168" cy="36" r="11" fill="#f2a65a" />
      </svg>
    </section>
  );
}

openInnerPage(<UnderConstruction />);
