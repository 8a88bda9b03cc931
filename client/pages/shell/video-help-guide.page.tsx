/*
 * Plays the video tour from the video site of the deployment, or says that there is no video when
 * no site is set.
 */
import { deployment } from "../../common/deployment";
import { text } from "../../common/texts/labels";
import { openHelpPage } from "./open-help-page";
import "./message-page.css";

const title = text("video_title", "Video Help Guide");

function VideoTour() {
  const { videoSite } = deployment;
  if (!videoSite)
    return (
      <section className="message-page">
        <h1>{title}</h1>
        <p>{text("video_none", "There is no video here yet.")}</p>
      </section>
    );
  // The path is appended directly, so videoSite has to end in a slash.
  return (
    // biome-ignore lint/a11y/useMediaCaption: the video carries its words in the picture.
    <video controls autoPlay style={{ width: "100%" }}>
      <source src={`${videoSite}CVoxtrelApp/assets/video/videotour.mp4`} type="video/mp4" />
    </video>
  );
}

openHelpPage(<VideoTour />, title);
