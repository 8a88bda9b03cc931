import type { ChangeEvent, CompositionEvent, KeyboardEvent } from "react";

/** Not the Enter that only ends a composed Japanese word. `isComposing` does not tell: on Android it is true at every word. */
export const isEnter = ({ key, keyCode }: KeyboardEvent) => key === "Enter" && keyCode !== 229;

type Typing = ChangeEvent<HTMLInputElement> | CompositionEvent<HTMLInputElement>;

/**
 * For a field that changes what is typed. Keyboards that compose a word would type it again after each change, so the
 * change waits until the word has ended.
 */
export function changeOnceTyped(
  change: (typed: string, field: HTMLInputElement) => string,
  /** Also gets what was typed. */
  set: (text: string, typed: string) => void,
) {
  const setChanged = ({ currentTarget: field }: Typing) => {
    const typed = field.value;
    const text = change(typed, field);
    const behindCaret = typed.length - (field.selectionEnd ?? typed.length);
    if (text !== typed && behindCaret > 0) {
      // React would move the caret to the end, and the next digit would be typed there.
      field.value = text;
      field.setSelectionRange(text.length - behindCaret, text.length - behindCaret);
    }
    set(text, typed);
  };
  return {
    onChange(event: ChangeEvent<HTMLInputElement>) {
      const { value } = event.currentTarget;
      if ((event.nativeEvent as InputEvent).isComposing) set(value, value);
      else setChanged(event);
    },
    onCompositionEnd: setChanged,
  };
}
