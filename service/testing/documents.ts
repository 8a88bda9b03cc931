/** The smallest PDF that readers open, with the given properties; filled up with blanks to a size. */
export function pdfWith(properties = "", bytes = 0): Buffer {
  const text = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[]/Count 0>> endobj
7 0 obj <<${properties}>> endobj
trailer <</Size 8/Root 1 0 R/Info 7 0 R>>
%%EOF
`;
  return Buffer.from(text.padEnd(bytes));
}
