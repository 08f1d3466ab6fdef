import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { z } from 'zod';
import { verifyForPurpose } from '../../security/maker-keys.ts';

export const RELEASE_SIGNATURE = {
  /** The signature's place in the release record. */
  field: 'zvImza',
  prefix: 'ZVREL|v1|',
  /** Of an Ed25519 signature. */
  signatureBytes: 64,
  /** The release record at the root of the update feed. */
  latestFile: 'latest.yml',
} as const;

/** What the maker signs of a release. */
export interface ReleaseFields {
  version: string;
  fileName: string;
  /** Base64. */
  sha512: string;
  /** Bytes. */
  size: number;
}

export interface ReleaseKeys {
  /** Takes the place of the built-in release key. */
  publicKey?: string | undefined;
}

export type ReleaseProblem = 'yok' | 'bicim' | 'imza' | 'surum' | 'dosya';
export type ReleaseCheck =
  { ok: true; fields: ReleaseFields } | { ok: false; kind: ReleaseProblem; problem: string };

const refused = (kind: ReleaseProblem, problem: string): ReleaseCheck => ({ ok: false, kind, problem });

const isBase64 = (text: string): boolean =>
  text !== '' && Buffer.from(text, 'base64').toString('base64') === text;

const optionalText = z.string().optional().catch(undefined);
const releaseRecord = z.object({
  version: z.string(),
  path: optionalText,
  sha512: optionalText,
  files: z
    .array(
      z.object({
        url: optionalText,
        sha512: optionalText,
        size: z.int().positive().optional().catch(undefined),
      }),
    )
    .catch([]),
});

const signedFields = z.object({
  version: z.string().refine((text) => text.trim() !== ''),
  fileName: z.string().regex(/^[^\\/|]+$/),
  sha512: z.string().refine(isBase64),
  size: z.int().positive(),
});

export function releaseFieldsOf(record: unknown): ReleaseFields | null {
  const release = releaseRecord.safeParse(record).data;
  if (!release) return null;
  const { version, path, files } = release;
  const fileName = path ?? files[0]?.url;
  const installer = files.find(({ url }) => url === fileName);
  const sha512 = release.sha512 ?? installer?.sha512;
  return signedFields.safeParse({ version, fileName, sha512, size: installer?.size }).data ?? null;
}

/** The signed message. No field but the version can hold a bar, so it can't be read in two ways. */
export const releaseSigningBytes = ({ version, fileName, sha512, size }: ReleaseFields): Uint8Array =>
  Buffer.from(RELEASE_SIGNATURE.prefix + [version, fileName, sha512, size].join('|'));

export async function parseLatestYml(text: string): Promise<unknown> {
  const { parse } = await import('yaml');
  return parse(text);
}

const signatureOf = (record: unknown): unknown =>
  typeof record === 'object' && record !== null && RELEASE_SIGNATURE.field in record
    ? (record[RELEASE_SIGNATURE.field] ?? null)
    : null;

/** Whether the maker vouches for the release that the record describes. */
export function verifyReleaseInfo(record: unknown, { publicKey }: ReleaseKeys = {}): ReleaseCheck {
  const signature = signatureOf(record) ?? '';
  if (signature === '') return refused('yok', 'Güncelleme meta verisinde yayın imzası (zvImza) yok.');
  const { prefix, signatureBytes } = RELEASE_SIGNATURE;
  if (typeof signature !== 'string' || !signature.startsWith(prefix))
    return refused('bicim', 'Yayın imzası beklenen ZVREL|v1| biçiminde değil.');
  const text = signature.slice(prefix.length);
  const bytes = Buffer.from(isBase64(text) ? text : '', 'base64');
  if (bytes.length !== signatureBytes)
    return refused('bicim', 'Yayın imzasının uzunluğu Ed25519 imzası değil.');
  const fields = releaseFieldsOf(record);
  if (!fields)
    return refused('bicim', 'Güncelleme meta verisinde sürüm, dosya adı, SHA-512 özeti veya boyut eksik.');
  if (!verifyForPurpose('yayin', releaseSigningBytes(fields), bytes, { injectedKey: publicKey }))
    return refused(
      'imza',
      'Yayın imzası Zevra yayın anahtarıyla doğrulanamadı; meta veri değiştirilmiş olabilir.',
    );
  return { ok: true, fields };
}

export async function hashInstaller(path: string): Promise<{ sha512: string; size: number }> {
  const hash = createHash('sha512');
  let size = 0;
  for await (const chunk of createReadStream(path)) {
    hash.update(chunk);
    size += chunk.length;
  }
  return { sha512: hash.digest('base64'), size };
}

/** Whether the file is, to the byte, the installer that the maker signed as this release. */
export async function verifyDownloadedRelease(
  /** The release record as it was when the download began. */
  report: unknown,
  file: string | null,
  /** Reads the record again, for one that was published before its signature. */
  readLatest?: () => Promise<string | null>,
  keys?: ReleaseKeys,
): Promise<ReleaseCheck> {
  const expected = releaseRecord.safeParse(report).data?.version;
  const record = signatureOf(report) === null ? ((await reread(readLatest)) ?? report) : report;
  const check = verifyReleaseInfo(record, keys);
  if (!check.ok) return check;
  const { version, sha512, size } = check.fields;
  if (expected !== undefined && expected !== version)
    return refused('surum', `İmzalı sürüm (${version}) indirilen sürümle (${expected}) aynı değil.`);
  if (!file) return refused('dosya', 'İndirilen kurulum dosyası bulunamadı.');
  const found = await hashInstaller(file).catch(() => null);
  if (!found) return refused('dosya', 'İndirilen kurulum dosyası okunamadı.');
  return found.sha512 === sha512 && found.size === size
    ? check
    : refused('dosya', 'İndirilen kurulum dosyasının özeti veya boyutu imzalı değerlerle aynı değil.');
}

async function reread(readLatest: (() => Promise<string | null>) | undefined): Promise<unknown> {
  try {
    const text = await readLatest?.();
    return text ? await parseLatestYml(text) : null;
  } catch {
    return null;
  }
}
