import { withoutDeviceCodes } from '#shared/text/decode-text.ts';
import { isBareWorkbook } from '#workers/parse/file-format.ts';

/** `ole` also stands for the workbooks of small programs, which lack the container. */
export type FileKind = 'png' | 'jpeg' | 'gif' | 'webp' | 'pdf' | 'zip' | 'ole' | 'text';

export interface SniffedFile {
  kind: FileKind;
  mime: string;
  /** What the stored file is called, whatever its own name said. */
  extension: string;
}

interface Signature extends SniffedFile {
  /** Hexadecimal bytes by their offset. */
  bytes: Readonly<Record<number, string>>;
}

/** XLSX and DOCX files are ZIP archives, XLS and DOC files compound (OLE) files. */
const SIGNATURES: readonly Signature[] = [
  { kind: 'png', mime: 'image/png', extension: 'png', bytes: { 0: '89504e470d0a1a0a' } },
  { kind: 'jpeg', mime: 'image/jpeg', extension: 'jpg', bytes: { 0: 'ffd8ff' } },
  { kind: 'gif', mime: 'image/gif', extension: 'gif', bytes: { 0: '47494638' } },
  { kind: 'webp', mime: 'image/webp', extension: 'webp', bytes: { 0: '52494646', 8: '57454250' } },
  { kind: 'pdf', mime: 'application/pdf', extension: 'pdf', bytes: { 0: '25504446' } },
  { kind: 'zip', mime: 'application/zip', extension: 'zip', bytes: { 0: '504b0304' } },
  { kind: 'ole', mime: 'application/x-ole-storage', extension: 'bin', bytes: { 0: 'd0cf11e0a1b11ae1' } },
];
const BARE_WORKBOOK: SniffedFile = { kind: 'ole', mime: 'application/vnd.ms-excel', extension: 'bin' };
const TEXT: SniffedFile = { kind: 'text', mime: 'text/plain', extension: 'txt' };

const SAMPLE_BYTES = 8192;
const BINARY_BYTES = new Set([...Array(32).keys(), 127].filter((byte) => ![9, 10, 12, 13].includes(byte)));

/** Texts of any single-byte encoding and UTF-8 pass; UTF-16 is known by its byte order mark. */
function looksLikeText(bytes: Uint8Array): boolean {
  const hasUtf16Mark = (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
  const sample = withoutDeviceCodes(Buffer.from(bytes.subarray(0, SAMPLE_BYTES)).toString('latin1'));
  return hasUtf16Mark || !Buffer.from(sample, 'latin1').some((byte) => BINARY_BYTES.has(byte));
}

/** Tells what a file is by its first bytes; nothing for an empty or unknown one. */
export function sniffFile(bytes: Uint8Array): SniffedFile | undefined {
  const head = Buffer.from(bytes.subarray(0, 16)).toString('hex');
  const known = SIGNATURES.find((signature) =>
    Object.entries(signature.bytes).every(([offset, hex]) => head.startsWith(hex, Number(offset) * 2)),
  );
  if (known) return { kind: known.kind, mime: known.mime, extension: known.extension };
  if (isBareWorkbook(bytes)) return BARE_WORKBOOK;
  return bytes.length > 0 && looksLikeText(bytes) ? TEXT : undefined;
}
