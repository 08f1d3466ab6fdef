/*
 * Downloads one file to a given path and lets it stay only if its size and SHA-256 digest are the
 * expected ones. The address is opened first, with redirects followed by hand so that each hop
 * passes the allowlist. The body is then written to disk chunk by chunk while it is counted and
 * hashed, and a timer watches each wait. Once the body is open, a failure cancels the stream and
 * removes the target before the error goes on to the caller.
 */
import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import type { ToolDownload } from '#shared/contracts/kaynak/araclar.ts';
import { removePath } from '../../files/held-files.ts';
import { isAllowedExternalUrl } from '../../runtime/net/allowlist.ts';
import { ToolInstallError } from './install-error.ts';

/**
 * Limits the wait for one chunk and not the whole transfer, so a slow but steady download may take
 * longer.
 */
const TOOL_IDLE_TIMEOUT_MS = 60_000;
/**
 * The first request and up to three redirects.
 */
const MOST_REQUESTS = 4;
/** A transfer is stopped at this multiple of the expected size. */
const SIZE_CAP = 1.1;

interface DownloadOptions {
  fetchImpl: typeof fetch;
  signal?: AbortSignal;
  idleTimeoutMs?: number;
  /**
   * Gets the running total, not the size of the last chunk.
   */
  onProgress?(receivedBytes: number): void;
}

type BodyReader = ReadableStreamDefaultReader<Uint8Array>;

async function openBody(address: string, { fetchImpl, signal }: DownloadOptions): Promise<BodyReader> {
  let url = address;
  for (let request = 0; request < MOST_REQUESTS; request++) {
    // Stands inside the loop so that a redirect's target is checked before it is requested.
    if (!isAllowedExternalUrl(url))
      throw new ToolInstallError(`İndirme adresi izin listesinde değil: ${url}`, 'butunluk');
    // Left to itself, fetch would follow redirects on its own and their addresses would never
    // reach the check above.
    const { status, ok, body, headers } = await fetchImpl(url, {
      redirect: 'manual',
      signal: signal ?? null,
    });
    if (ok && body) return body.getReader();
    // The body of a redirect or an error is not read, so it is given up before the next request.
    await body?.cancel();
    // A successful answer without a body, such as a 204, ends here too.
    if (status < 300 || status > 399)
      throw new ToolInstallError(`Dosya indirilemedi (HTTP ${status}).`, 'ag');
    const location = headers.get('Location');
    if (!location) throw new ToolInstallError('İndirme yönlendirmesinde adres yok.', 'ag');
    // Location may be relative: "../b" seen from "/a/paket" becomes "/b" on the same host. One
    // that cannot be parsed goes unchanged to the allowlist check.
    url = URL.parse(location, url)?.href ?? location;
  }
  throw new ToolInstallError('Dosya indirilemedi (HTTP -).', 'ag');
}

/**
 * Each call starts its own timer, so every chunk that arrives renews the allowance. Losing the
 * race does not end the pending read; the cancel in downloadVerified does.
 */
function readWithIdleTimeout(reader: BodyReader, idleMs: number) {
  const { promise: silence, reject } = Promise.withResolvers<never>();
  const late = () =>
    reject(new ToolInstallError('İndirme zaman aşımına uğradı: sunucudan veri gelmedi.', 'zamanasimi'));
  const timer = setTimeout(late, idleMs);
  return Promise.race([reader.read(), silence]).finally(() => clearTimeout(timer));
}

async function receive(reader: BodyReader, target: string, mostBytes: number, options: DownloadOptions) {
  const file = await open(target, 'w');
  const hash = createHash('sha256');
  let bytes = 0;
  try {
    for (;;) {
      const { done, value } = await readWithIdleTimeout(
        reader,
        options.idleTimeoutMs ?? TOOL_IDLE_TIMEOUT_MS,
      );
      if (done) return { bytes, sha256: hash.digest('hex') };
      bytes += value.length;
      // Tested before writing, so the file on disk never grows beyond the cap.
      if (bytes > mostBytes)
        throw new ToolInstallError(
          'İndirilen dosya beklenenden büyük; durduruldu ve yarım dosya silindi.',
          'butunluk',
        );
      hash.update(value);
      await file.appendFile(value);
      options.onProgress?.(bytes);
    }
  } finally {
    // Closed on failure too, before downloadVerified removes the file.
    await file.close();
  }
}

/** Leaves a file only when its size and its digest are the expected ones. */
export async function downloadVerified(download: ToolDownload, target: string, options: DownloadOptions) {
  // Outside the try, because nothing has been written yet when this fails.
  const reader = await openBody(download.url, options);
  try {
    // With 1000 bytes expected, the transfer stops above 1100; one of 1050 is received in full and
    // then refused by the exact comparison.
    const { bytes, sha256 } = await receive(reader, target, download.bytes * SIZE_CAP, options);
    if (bytes !== download.bytes)
      throw new ToolInstallError(
        `Dosya boyutu beklenenden farklı (${bytes} bayt; beklenen ${download.bytes}). Dosya silindi.`,
        'butunluk',
      );
    if (sha256 !== download.sha256)
      throw new ToolInstallError(
        `SHA-256 özeti sabit değerle eşleşmedi (${sha256}). Dosya silindi ve çalıştırılmadı.`,
        'butunluk',
      );
    return { bytes, sha256 };
  } catch (error) {
    // A stream that has failed refuses to be cancelled.
    await reader.cancel().catch(() => {});
    await removePath(target);
    throw error;
  }
}
