import { createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import { allowedFetch } from '../../runtime/net/allowlist.ts';
import { NetworkTimeoutError } from '../../runtime/net/exchange.ts';
import type { DownloadProgress } from '../../runtime/platform/updater.ts';

/** A download of any length may take its time, but not stand still. */
const STALL_MS = 60_000;

interface Download {
  address: string;
  path: string;
  /** The bytes that are expected. */
  size: number;
  /** Ends the download when it is aborted. */
  running: AbortController;
  fetchImpl?: typeof fetch | undefined;
  onProgress?: ((progress: DownloadProgress) => void) | undefined;
}

/** Writes what an address of the allowlist gives to a file that may be run. */
export async function downloadFile({
  address,
  path,
  size,
  running,
  fetchImpl,
  onProgress,
}: Download): Promise<void> {
  const { signal } = running;
  const stall = setTimeout(() => running.abort(new NetworkTimeoutError()), STALL_MS);
  try {
    const { ok, status, body } = await allowedFetch(address, { signal }, fetchImpl);
    if (!ok || !body) {
      await body?.cancel();
      throw new Error(`Güncelleme sunucusu ${status} ile yanıt verdi.`);
    }
    const chunks = countedChunks(body, size, (progress) => {
      stall.refresh();
      onProgress?.(progress);
    });
    await pipeline(chunks, createWriteStream(path, { mode: 0o700 }), { signal });
  } finally {
    clearTimeout(stall);
  }
}

/** The body up to the first chunk past its size: the check refuses a longer file, so the rest need not come. */
async function* countedChunks(
  body: ReadableStream<Uint8Array>,
  total: number,
  onProgress: (progress: DownloadProgress) => void,
) {
  const reader = body.getReader();
  const started = performance.now();
  try {
    for (let transferred = 0; transferred <= total; ) {
      const { done, value } = await reader.read();
      if (done) return;
      transferred += value.length;
      const seconds = (performance.now() - started) / 1000;
      onProgress({
        percent: Math.min((transferred / total) * 100, 100),
        transferred,
        total,
        bytesPerSecond: Math.round(transferred / seconds),
      });
      yield value;
    }
  } finally {
    await reader.cancel().catch(() => {});
  }
}
