/** Letters that no normalization takes apart. */
const others: Record<string, string> = {
  ...{ Ø: "O", ø: "o", Ł: "L", ł: "l", Đ: "D", đ: "d", Ð: "D", ð: "d" },
  ...{ Ħ: "H", ħ: "h", Ŧ: "T", ŧ: "t", ı: "i" },
};
const plain = (sign: string) =>
  others[sign] ??
  (sign
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .normalize() ||
    sign);

/** As `fold_words` in the database, but for the case. Each character keeps its position. */
export const withoutAccents = (text: string) => text.replace(/[^\p{ASCII}]/gu, plain);
