/*
 * Offers a topic search for two social media, whose choice rebuilds the data-layer tree. One table
 * of media drives both the loading of the topic lists and the dialogs, so the list ids agree on
 * both sides. The go and reset buttons end in the same rebuild, with or without a topic.
 */
import { dataLayerIds, layerConfiguration_, type TreeVariant } from "../layers/layer-tree";
import type { GeoPageContext } from "../page-context";
import { loadList } from "../requests";
import { control, type FilterDialog } from "./edition";

const media = [
  { medium: "twitter", name: "Twitter", treeid: 30 },
  { medium: "facebook", name: "Facebook", treeid: 32 },
];

export const loadSocialTopics = (page: GeoPageContext) =>
  Promise.all(
    media.map(({ medium: socialmediatype }) =>
      loadList(
        page,
        `topic_combobox_${socialmediatype}`,
        "getGlimmraTopicList",
        { imode: "13", socialmediatype },
        { field: "topic", all: "All", ifAbsent: "addNothing" },
      ),
    ),
  );

/** The dialogs that give the data-layer tree its topic. */
export const socialTopicDialogs = (variant: TreeVariant): FilterDialog[] =>
  media.map(({ medium, name, treeid }) => {
    const list = `topic_combobox_${medium}`;
    const rebuild = (page: GeoPageContext, topic?: string) => {
      // A fixed variant gets a hint on what to tick; otherwise a new choice is begun before the
      // tree is built.
      if (variant.isFixed) page.state.set({ hint: `Tick ${name} under Social Media to see these posts.` });
      else page.newChoice();
      void layerConfiguration_(page, variant, treeid, topic);
    };
    const go = (page: GeoPageContext) => {
      const topic = page.value(list);
      // An empty value does nothing. "All" becomes undefined, as in a reset, so the tree is built
      // without a topic.
      if (topic) rebuild(page, topic === "All" ? undefined : topic);
    };
    const reset = (page: GeoPageContext) => {
      page.sweep(dataLayerIds(page));
      rebuild(page);
    };
    return {
      entry: { id: `search-topic_${medium}`, text: `Search ${name} Topic` },
      id: `search-topic-container_${medium}`,
      title: "Search By Topic",
      closeId: `close-search-topic_${medium}`,
      controls: [control("one", list, "Topic")],
      go: { id: `topic-search-go_${medium}`, run: go },
      reset: { id: `topic-search-reset_${medium}`, run: reset },
    };
  });
