import { createHash, pbkdf2Sync } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { parseFileJson } from '#shared/wire/file-json.ts';
import { AEAD, createOpener } from './format/aead.ts';

const rows = z.array(z.record(z.string(), z.unknown()));

/** What the former program wrote: the rows of its tables, and its documents as texts. */
const legacySnapshot = z.object({
  format: z.string().min(1),
  version: z.literal(1),
  createdAt: z.string(),
  tables: z.record(z.string(), rows).refine((tables) => 'records' in tables),
  documents: z.record(z.string(), z.string()).optional(),
  checksum: z.string(),
});
export type LegacySnapshot = z.infer<typeof legacySnapshot>;

/** A snapshot's text under AES-256-GCM, its key made of the password by PBKDF2-SHA256. */
const sealedSnapshot = z.object({
  iterations: z.int().min(1).max(10_000_000),
  salt: z.base64(),
  iv: z.base64(),
  tag: z.base64(),
  data: z.base64(),
});

const NOT_READABLE = 'Seçilen dosya eski programın yedeği değil ya da bozulmuş. Başka bir dosya seçin.';

/** The snapshot, once its checksum holds; null for an encrypted one without a password. */
export async function readLegacyBackup({
  path,
  password,
}: {
  path: string;
  password?: string | undefined;
}): Promise<LegacySnapshot | null> {
  const file = parse(await readFile(path, 'utf8'));
  const sealed = sealedSnapshot.safeParse(file).data;
  if (sealed && !password) return null;
  const snapshot = legacySnapshot.safeParse(sealed && password ? parse(open(sealed, password)) : file);
  if (!snapshot.success || checksumOf(snapshot.data) !== snapshot.data.checksum)
    throw new ZvError('DOGRULAMA', NOT_READABLE);
  return snapshot.data;
}

function parse(text: string): unknown {
  const json = parseFileJson(text);
  if (json === null) throw new ZvError('DOGRULAMA', NOT_READABLE);
  return json;
}

function open({ iterations, ...fields }: z.infer<typeof sealedSnapshot>, password: string): string {
  const bytes = (field: keyof typeof fields) => Buffer.from(fields[field], 'base64');
  const key = pbkdf2Sync(password, bytes('salt'), iterations, AEAD.keyBytes, 'sha256');
  const opener = createOpener(key, bytes('iv'), bytes('tag'));
  try {
    return Buffer.concat([opener.update(bytes('data')), opener.final()]).toString();
  } catch {
    throw new ZvError('DOGRULAMA', 'Eski yedek bu parolayla açılamadı. Parolayı denetleyip yeniden yazın.');
  }
}

/** The order of the fields is part of the format. */
const checksumOf = ({ format, version, createdAt, tables, documents }: LegacySnapshot): string =>
  createHash('sha256')
    .update(JSON.stringify({ format, version, createdAt, tables, documents }))
    .digest('hex');
