import { Fragment, type ReactNode } from "react";

/** A translated sentence with an element in place of each "{name}": languages order their words differently. */
export const Sentence = ({ of, parts }: { of: string; parts: Record<string, ReactNode> }) =>
  of.split(/\{(\w+)\}/).map((piece, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a sentence have no other identity.
    <Fragment key={i}>{i % 2 ? parts[piece] : piece}</Fragment>
  ));
