import type { ImageSection } from '#shared/rapor/document.ts';

export interface ImageSize {
  width: number;
  height: number;
}

/** The room for a logo beside the name. */
export const LOGO_BOX: ImageSize = { width: 120, height: 40 };
export const PIXELS_PER_INCH = 96;
const MM_PER_INCH = 25.4;

const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const PNG_HEADER_BYTES = 24;
const JPEG_START = 0xffd8;
/** Huffman tables, an extension and arithmetic tables stand among the markers of frames. */
const NO_FRAME = [0xc4, 0xc8, 0xcc];
const UNKNOWN_HEIGHT_SHARE = 9 / 16;

function pngSize(bytes: DataView): ImageSize | null {
  const isPng =
    bytes.byteLength >= PNG_HEADER_BYTES && PNG_SIGNATURE.every((byte, at) => bytes.getUint8(at) === byte);
  return isPng ? { width: bytes.getUint32(16), height: bytes.getUint32(20) } : null;
}

const startsFrame = (marker: number) => marker >= 0xc0 && marker <= 0xcf && !NO_FRAME.includes(marker);
const hasNoLength = (marker: number) => marker === 0x01 || (marker >= 0xd0 && marker <= 0xd8);

function jpegSize(bytes: DataView): ImageSize | null {
  if (bytes.byteLength < 4 || bytes.getUint16(0) !== JPEG_START) return null;
  let at = 2;
  while (at + 9 < bytes.byteLength) {
    const marker = bytes.getUint8(at + 1);
    // A marker may be padded with further bytes of 0xFF.
    if (bytes.getUint8(at) !== 0xff || marker === 0xff) at += 1;
    else if (startsFrame(marker)) return { width: bytes.getUint16(at + 7), height: bytes.getUint16(at + 5) };
    else at += hasNoLength(marker) ? 2 : 2 + bytes.getUint16(at + 2);
  }
  return null;
}

/** In pixels; none for data that is cut short or isn't such an image. */
export function readImageSize(data: Uint8Array, format: ImageSection['imageFormat']): ImageSize | null {
  const bytes = new DataView(data.buffer, data.byteOffset, data.byteLength);
  return format === 'png' ? pngSize(bytes) : jpegSize(bytes);
}

const isKnown = (size: ImageSize | null): size is ImageSize => !!size && size.width > 0 && size.height > 0;

/** Shrinks, never enlarges; an unknown size gets a 16:9 box. */
export function fitInto(size: ImageSize | null, maxWidth: number, maxHeight: number): ImageSize {
  if (!isKnown(size)) return { width: maxWidth, height: Math.round(maxWidth * UNKNOWN_HEIGHT_SHARE) };
  const scale = Math.min(maxWidth / size.width, maxHeight / size.height, 1);
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaled(size.width), height: scaled(size.height) };
}

/** A picture as wide as its section asks, unless `room` is smaller; `perInch` is the unit of both. */
export function pictureSize(section: ImageSection, perInch: number, room: ImageSize): ImageSize {
  const natural = readImageSize(section.data, section.imageFormat);
  const width = Math.max(1, Math.round((section.widthMm / MM_PER_INCH) * perInch));
  const share = isKnown(natural) ? natural.height / natural.width : UNKNOWN_HEIGHT_SHARE;
  return fitInto({ width, height: width * share }, room.width, room.height);
}
