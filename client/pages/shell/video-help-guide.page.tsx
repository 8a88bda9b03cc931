import { deployment } from "../../common/deployment";
import { openHelpPage } from "./open-help-page";
import "./stand-in.css";

function VideoTour() {
  const { videoSite } = deployment;
  if (!videoSite)
    return (
      <section className="stand-in">
        <h1>Video Help Guide</h1>
        <p>There is no video here yet.</p>
      </section>
    );
  return (
    // biome-ignore lint/a11y/useMediaCaption: the video carries its words in the picture.
    <video controls autoPlay style={{ width: "100%" }}>
      <source src={`${videoSite}CVoxtrelApp/assets/video/videotour.mp4`} type="video/mp4" />
    </video>
  );
}

openHelpPage(<VideoTour />, "Video Help Guide");
