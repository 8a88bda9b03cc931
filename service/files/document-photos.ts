/*
 * Takes a stream whose last filter is a photo format, undoes the filters before it, strips the
 * photo, and gives a stream with the photo's filter alone. Other streams come back as they are.
 */
import { decodePDFRawStream, PDFArray, PDFName, type PDFObject, PDFRawStream } from "@cantoo/pdf-lib";
import { stripJpeg, stripJpeg2000 } from "./pictures";

const strippers: Record<string, (photo: Buffer) => Buffer> = {
  "/DCTDecode": stripJpeg,
  "/DCT": stripJpeg,
  "/JPXDecode": stripJpeg2000,
};

const [filterKey, parametersKey] = [PDFName.of("Filter"), PDFName.of("DecodeParms")];
const listOf = (entry?: PDFObject) =>
  entry instanceof PDFArray ? entry.asArray().map((_, i) => entry.lookup(i)) : entry ? [entry] : [];

/**
 * Photos in a document have their EXIF data, also where they are packed once more: then they are unpacked first. Throws
 * where that is not possible.
 */
export function withoutPhotoNotes(stream: PDFRawStream): PDFRawStream {
  const { dict } = stream;
  const filters = listOf(dict.lookup(filterKey));
  const strip = strippers[String(filters.at(-1))];
  if (!strip) return stream;
  const parameters = listOf(dict.lookup(parametersKey));
  // Filters are undone in their order. For [/FlateDecode /DCTDecode] the clone lists only
  // /FlateDecode, so decoding it stops at the JPEG bytes.
  const packed = dict.clone();
  packed.set(filterKey, dict.context.obj(filters.slice(0, -1)));
  packed.set(parametersKey, dict.context.obj(parameters.slice(0, filters.length - 1)));
  const photo =
    filters.length > 1
      ? decodePDFRawStream(PDFRawStream.of(packed, stream.contents)).decode()
      : stream.contents;
  // Parameters match filters by position, so of two filters the photo's are at index 1. Those of
  // the removed filters must go with them.
  const own = parameters[filters.length - 1];
  dict.set(filterKey, filters.at(-1) as PDFObject);
  if (own) dict.set(parametersKey, own);
  else dict.delete(parametersKey);
  return PDFRawStream.of(dict, strip(Buffer.from(photo)));
}
