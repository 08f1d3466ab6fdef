import { createHash } from 'node:crypto';

export type FileFormat = 'pdf' | 'xlsx' | 'xls' | 'csv';

const SIGNATURES: readonly (readonly [FileFormat, string])[] = [
  ['pdf', '25504446'],
  ['xlsx', '504b0304'],
  ['xls', 'd0cf11e0a1b11ae1'],
];

/** The record that begins each workbook, here without a container around it. No text holds its last byte. */
export const isBareWorkbook = ([type, version = -1, , length]: Uint8Array): boolean =>
  type === 9 && [0, 2, 4, 8].includes(version) && length === 0;

/** Told by the first bytes; names lie. Whatever has no signature is read as text. */
export function detectFileFormat(bytes: Uint8Array): FileFormat {
  if (isBareWorkbook(bytes)) return 'xls';
  const head = Buffer.from(bytes.subarray(0, 8)).toString('hex');
  return SIGNATURES.find(([, signature]) => head.startsWith(signature))?.[0] ?? 'csv';
}

export const sha256Hex = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');
