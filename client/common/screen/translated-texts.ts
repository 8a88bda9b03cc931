/**
 * What a translator has put in the place of a text, or of several that stood beside each other, and their own words. The
 * place may be the first of them, while it holds the words of all.
 */
interface Translation {
  place: ChildNode;
  words: Map<Node, string | null>;
}

const translations = new WeakMap<Node, Translation>();
/** All that stands for a text. It is replaced in its turn where somebody chooses another language. */
const places = new WeakSet<Node>();
const observer = new MutationObserver(noteTranslations);

/**
 * Translators join the texts that stand beside each other, take them out and put something new exactly there. What React
 * takes out is noted, too, but React never asks for it again.
 */
function noteTranslations(changes: MutationRecord[]) {
  const earlierWords = new Map<Node, string>();
  const earlierContent = new Map<Node, (Node | null)[]>();
  // From the last change back to what lay there before the first.
  for (const { target, oldValue, previousSibling, addedNodes, removedNodes } of changes.reverse()) {
    if (oldValue !== null) {
      earlierWords.set(target, oldValue);
      continue;
    }
    const content = earlierContent.get(target) ?? [...target.childNodes];
    content.splice(content.lastIndexOf(previousSibling) + 1, addedNodes.length, ...removedNodes);
    earlierContent.set(target, content);
  }
  /** With those that were joined with it before. */
  const textsIn = (node: Node): Translation["words"] => {
    const earlier = translations.get(node);
    return earlier?.place === node
      ? earlier.words
      : new Map([[node, earlierWords.get(node) ?? node.textContent]]);
  };
  for (const [parent, content] of earlierContent) {
    let next = parent.firstChild;
    let translation: Translation | undefined;
    for (const node of content) {
      if (node?.parentNode === parent) {
        next = node.nextSibling;
        // Some translators only join the texts at first, and put something new there later.
        translation = earlierWords.has(node) ? { place: node as ChildNode, words: textsIn(node) } : undefined;
      } else if (node instanceof Text || (node && places.has(node))) {
        if (next && !content.includes(next)) {
          translation = { place: next, words: new Map() };
          places.add(next);
          next = next.nextSibling;
        }
        // Without a place of its own, it was joined with the text before it.
        if (!translation) continue;
        const { place, words } = translation;
        const texts = textsIn(node);
        if (words.has(place)) {
          // Otherwise React has changed the one and taken out the other.
          if (!place.textContent?.startsWith([...words.values(), ...texts.values()].join(""))) continue;
          translations.set(place, translation);
        }
        for (const [text, own] of texts) {
          words.set(text, own);
          translations.set(text, translation);
        }
      }
    }
  }
}

/** Brings a translated text back, with those that were joined with it. */
function restore(node: Node | null) {
  if (!node || (node.parentNode && translations.get(node)?.place !== node)) return;
  noteTranslations(observer.takeRecords());
  const translation = translations.get(node);
  if (!translation) return;
  const { place, words } = translation;
  for (const text of words.keys()) translations.delete(text);
  // A translation may have been translated, too.
  restore(place);
  if (!place.parentNode) return;
  for (const [text, own] of words) text.textContent = own;
  place.replaceWith(...words.keys());
}

/**
 * A browser's translator takes away the texts that React has made. React would fail to remove them, and what it changes
 * in them would not be seen. So they come back before React touches them, and are then translated anew.
 */
export function keepTranslatedTexts() {
  const { insertBefore, removeChild } = Node.prototype;
  const nodeValue = Object.getOwnPropertyDescriptor(Node.prototype, "nodeValue");
  Node.prototype.removeChild = function <T extends Node>(child: T) {
    restore(child);
    return child.parentNode ? removeChild.call<Node, [T], T>(this, child) : child;
  };
  Node.prototype.insertBefore = function <T extends Node>(node: T, next: Node | null) {
    restore(next);
    return insertBefore.call<Node, [T, Node | null], T>(this, node, next?.parentNode ? next : null);
  };
  Object.defineProperty(Text.prototype, "nodeValue", {
    ...nodeValue,
    set(words) {
      restore(this);
      nodeValue?.set?.call(this, words);
    },
  });
  const changes = { childList: true, characterData: true, characterDataOldValue: true, subtree: true };
  observer.observe(document, changes);
}
