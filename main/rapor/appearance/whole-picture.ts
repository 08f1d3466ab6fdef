import { crc32 } from 'node:zlib';
import { readImageSize } from '#workers/report/layout/image-size.ts';

const PNG_SIGNATURE_BYTES = 8;
/** A chunk's length, name and checksum take four bytes each. */
const CHUNK_FRAME_BYTES = 12;
const JPEG_SCAN = Buffer.from([0xff, 0xda]);
const JPEG_END = Buffer.from([0xff, 0xd9]);

function isWholePng(bytes: Buffer): boolean {
  let hasPixels = false;
  for (let at = PNG_SIGNATURE_BYTES; at + CHUNK_FRAME_BYTES <= bytes.length; ) {
    const end = at + CHUNK_FRAME_BYTES + bytes.readUInt32BE(at);
    if (end > bytes.length) return false;
    const name = bytes.toString('latin1', at + 4, at + 8);
    if (name === 'IEND') return hasPixels;
    if (name === 'IDAT') {
      if (crc32(bytes.subarray(at + 4, end - 4)) !== bytes.readUInt32BE(end - 4)) return false;
      hasPixels = true;
    }
    at = end;
  }
  return false;
}

/** A thumbnail in the head has a scan and an end of its own, so the segments before the picture's scan are skipped. */
function isWholeJpeg(bytes: Buffer): boolean {
  for (let at = 2; at + 4 <= bytes.length; ) {
    if (bytes[at] !== 0xff || bytes[at + 1] === 0xff) at += 1;
    else if (JPEG_SCAN.equals(bytes.subarray(at, at + 2))) return bytes.includes(JPEG_END, at);
    else at += 2 + bytes.readUInt16BE(at + 2);
  }
  return false;
}

/** Whether a PNG or JPEG file goes on to its end; one that was cut short still begins like a picture. */
export function isWholePicture(data: Uint8Array): boolean {
  const bytes = Buffer.from(data.buffer, data.byteOffset, data.byteLength);
  if (readImageSize(bytes, 'png')) return isWholePng(bytes);
  return readImageSize(bytes, 'jpeg') !== null && isWholeJpeg(bytes);
}
