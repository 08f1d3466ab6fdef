// A backup file begins readable, so that a list of backups needs no key:
//
//     offset 0   8 bytes   "ZARIVUR" and a NUL byte
//     offset 8   2 bytes   format version, big-endian: 1 or 2
//     offset 10  4 bytes   length of the header, big-endian
//     offset 14            the header: JSON in UTF-8
//
// What follows is sealed under a key made for this one file; the header holds that key in one or more wraps.
// sealed-body.ts tells how the two versions seal it, content.ts what is inside.
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { BACKUP_KINDS } from '#shared/yedek/kinds.ts';
import type { ByteReader } from './byte-reader.ts';

export const BACKUP_MAGIC = Buffer.from('ZARIVUR\0', 'latin1');
export const FORMAT_VERSION = 2;

const FIXED_BYTES = 14;
const LONGEST_HEADER = 1024 * 1024;

const blob = z.base64().min(1);

export const passwordWrap = z.object({
  type: z.enum(['parola', 'kurtarma']),
  /** scrypt. */
  N: z.int(),
  r: z.int(),
  p: z.int(),
  salt: blob,
  /** The file's key, sealed under the key that scrypt makes of the password. */
  blob,
});
export type PasswordWrap = z.infer<typeof passwordWrap>;

/** Sealed by the operating system's key store. */
const keychainWrap = z.object({ type: z.literal('anahtarlik'), blob });

const keyWrap = z.discriminatedUnion('type', [keychainWrap, passwordWrap]);
export type KeyWrap = z.infer<typeof keyWrap>;

export const backupIdentity = z.object({
  backupId: z.string().min(1),
  createdAt: z.string(),
  kind: z.enum(BACKUP_KINDS),
  appVersion: z.string(),
});

const backupHeader = backupIdentity.extend({ keys: z.array(keyWrap).min(1) });
export type BackupHeader = z.infer<typeof backupHeader>;

export interface BackupHead {
  version: number;
  header: BackupHeader;
  /** All bytes before the sealed part. */
  bytes: Buffer;
}

export const NOT_A_BACKUP =
  'Seçilen dosya Zevra yedeği değil ya da başı bozulmuş. Başka bir yedek dosyası seçin.';

export const NEWER_BACKUP =
  'Bu yedek programın daha yeni bir sürümüyle alınmış. Programı güncelleyip yeniden deneyin.';

export function writeHead(header: BackupHeader, version = FORMAT_VERSION): Buffer {
  const json = Buffer.from(JSON.stringify(header));
  const fixed = Buffer.alloc(FIXED_BYTES);
  BACKUP_MAGIC.copy(fixed);
  fixed.writeUInt16BE(version, 8);
  fixed.writeUInt32BE(json.length, 10);
  return Buffer.concat([fixed, json]);
}

export async function readHead(reader: ByteReader): Promise<BackupHead> {
  const fixed = await reader.take(FIXED_BYTES);
  if (!fixed?.subarray(0, BACKUP_MAGIC.length).equals(BACKUP_MAGIC))
    throw new ZvError('DOGRULAMA', NOT_A_BACKUP);
  const version = fixed.readUInt16BE(8);
  if (version > FORMAT_VERSION) throw new ZvError('DOGRULAMA', NEWER_BACKUP);
  const length = fixed.readUInt32BE(10);
  const json = length <= LONGEST_HEADER ? await reader.take(length) : null;
  const header = backupHeader.safeParse(parseJson(json));
  if (version < 1 || !json || !header.success) throw new ZvError('DOGRULAMA', NOT_A_BACKUP);
  return { version, header: header.data, bytes: Buffer.concat([fixed, json]) };
}

function parseJson(bytes: Buffer | null): unknown {
  try {
    return bytes && JSON.parse(bytes.toString());
  } catch {
    return null;
  }
}
