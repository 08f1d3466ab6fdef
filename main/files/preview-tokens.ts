import { randomBytes } from 'node:crypto';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import type { SchemeResponse } from '#shell/types.ts';
import type { UploadedFileRow } from '../db/stores/uploaded-files.ts';
import type { FileStore, StoredFile } from './file-store.ts';

export const PREVIEW_PREFIX = '/onizleme/';
export const PREVIEW_TTL_MS = 10 * 60_000;
export const PREVIEW_MAX_TOKENS = 50;
const TOKEN_BYTES = 24;
const TOKEN_PATTERN = /^[\w-]{32}$/;

/** The type is as it was sniffed. One taken from the name would let an ".html" text run on the program's origin. */
export type PreviewTarget = StoredFile & Pick<UploadedFileRow, 'mime'>;

/** Short-lived addresses under which the window may show a stored file. */
export class PreviewTokenStore {
  readonly #clock: () => Date;
  readonly #entries = new Map<string, { target: PreviewTarget; expiresAt: number }>();

  constructor(clock = () => new Date()) {
    this.#clock = clock;
  }

  get size(): number {
    return this.#entries.size;
  }

  issue(target: PreviewTarget): string {
    this.prune();
    for (const oldest of this.#entries.keys())
      if (this.size >= PREVIEW_MAX_TOKENS) this.#entries.delete(oldest);
    const token = randomBytes(TOKEN_BYTES).toString('base64url');
    this.#entries.set(token, { target, expiresAt: this.#clock().getTime() + PREVIEW_TTL_MS });
    return token;
  }

  resolve(token: string): PreviewTarget | undefined {
    this.prune();
    return this.#entries.get(token)?.target;
  }

  prune(): void {
    const now = this.#clock().getTime();
    for (const [token, { expiresAt }] of this.#entries) if (expiresAt <= now) this.#entries.delete(token);
  }

  clear(): void {
    this.#entries.clear();
  }
}

const refusal = (status: number, body: string): SchemeResponse => ({
  status,
  headers: { 'Content-Type': 'text/plain; charset=utf-8', 'Cache-Control': 'no-store' },
  body,
});

/** Answers a path under the preview prefix; leaves every other to the next route. */
export function respondPreview(
  path: string,
  tokens: PreviewTokenStore,
  files: FileStore,
): SchemeResponse | undefined {
  if (!path.startsWith(PREVIEW_PREFIX)) return undefined;
  const token = path.slice(PREVIEW_PREFIX.length);
  if (!TOKEN_PATTERN.test(token)) return refusal(400, 'Geçersiz önizleme adresi.');
  const target = tokens.resolve(token);
  if (!target) return refusal(404, 'Önizleme süresi doldu. Belgeyi yeniden açın.');
  try {
    const stored = files.read(target);
    // Texts saved by older Windows programs are in its Turkish code page, which no header tells.
    const isText = target.mime.startsWith('text/');
    const body = isText ? Buffer.from(decodeTextBytes(stored)) : stored;
    return {
      status: 200,
      headers: {
        'Content-Type': isText ? `${target.mime.split(';')[0]}; charset=utf-8` : target.mime,
        'Content-Length': String(body.byteLength),
        'Content-Disposition': `inline; filename*=UTF-8''${encodeURIComponent(target.originalName)}`,
        'Cache-Control': 'no-store',
        'X-Content-Type-Options': 'nosniff',
      },
      body,
    };
  } catch (error) {
    return refusal(404, kullaniciIletisi(error, 'Belge dosyası okunamadı.'));
  }
}
