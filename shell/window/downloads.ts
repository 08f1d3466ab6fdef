/*
 * Turns the browser's download events into Download objects and hands each to a listener.
 * watchDownloads joins two streams: Network events, which Responses keeps as redirect chains, and
 * Browser events, which carry a download's guid. The browser writes into a temporary folder under
 * that guid; WatchedDownload holds the wanted path, and its finish copies the file there before
 * the temporary one is removed.
 */
import { mkdtempSync } from 'node:fs';
import { copyFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Session } from '../engine/connection.ts';
import type { Engine } from '../engine/engine.ts';
import type { Download } from '../types.ts';

interface Response {
  addresses: string[];
  mimeType: string;
}

/** Remembers how each page came by its latest documents, since a download itself tells only its last address. */
class Responses {
  readonly #byRequest = new Map<string, Response>();
  readonly #byAddress = new Map<string, Response>();

  async watch(session: Session): Promise<void> {
    session.on('Network.requestWillBeSent', ({ requestId, request: { url }, type }) => {
      if (type !== 'Document') return;
      // A redirect comes as another request with the same requestId, so the chain grows in one
      // record that both maps share. When one request asks for A and is sent on to B, addresses is
      // [A, B], and looking up either A or B gives that record.
      const response = this.#byRequest.get(requestId) ?? { addresses: [], mimeType: '' };
      response.addresses.push(url);
      this.#byRequest.set(requestId, response);
      this.#byAddress.set(url, response);
    });
    session.on('Network.responseReceived', ({ requestId, response: { mimeType } }) => {
      const response = this.#byRequest.get(requestId);
      if (response) response.mimeType = mimeType;
    });
    await session.send('Network.enable');
  }

  for(url: string): Response {
    return this.#byAddress.get(url) ?? { addresses: [url], mimeType: '' };
  }
}

type Outcome = Parameters<Parameters<Download['onDone']>[0]>[0];

class WatchedDownload implements Download {
  readonly addresses: string[];
  readonly mimeType: string;
  readonly fileName: string;
  readonly totalBytes: number;
  readonly #cancel: () => void;
  #target: string | undefined;
  #outcome: Outcome | undefined;
  readonly #listeners: ((outcome: Outcome) => void)[] = [];

  constructor(response: Response, fileName: string, totalBytes: number, cancel: () => void) {
    this.addresses = response.addresses;
    this.mimeType = response.mimeType;
    this.fileName = fileName;
    this.totalBytes = totalBytes;
    this.#cancel = cancel;
  }

  get isWanted(): boolean {
    return this.#target !== undefined;
  }

  cancel(): void {
    // Without a path, finish reports 'iptal' even when the file completes before the browser has
    // acted on the cancelling.
    this.#target = undefined;
    this.#cancel();
  }

  saveTo(path: string): void {
    this.#target = path;
  }

  onDone(listener: (outcome: Outcome) => void): void {
    if (this.#outcome) listener(this.#outcome);
    else this.#listeners.push(listener);
  }

  async finish(file: string, state: 'completed' | 'canceled'): Promise<void> {
    // The outcome stays unset while the file is copied, so a listener added meanwhile still joins
    // the list and is called by the loop below.
    this.#outcome = state === 'completed' && this.#target ? await this.#place(file, this.#target) : 'iptal';
    for (const listener of this.#listeners) listener(this.#outcome);
  }

  async #place(file: string, target: string): Promise<Outcome> {
    try {
      await copyFile(file, target);
      return 'tamam';
    } catch {
      return 'hata';
    }
  }
}

/** A tab in which nothing but the file was to come stands empty in front of the page. */
async function closeIfEmpty({ root, page }: Engine, frameId: string): Promise<void> {
  if (frameId === page.targetId) return;
  const { targetInfo } = await root.send('Target.getTargetInfo', { targetId: frameId });
  // A tab still at about:blank is closed; one showing an http or https page stays.
  if (!/^https?:/.test(targetInfo.url)) await root.send('Target.closeTarget', { targetId: frameId });
}

/** Tells of every download as it begins. What the listener neither saves nor cancels is cancelled. */
export async function watchDownloads(
  engine: Engine,
  onDownload: (download: Download) => void,
): Promise<void> {
  const { root, page } = engine;
  const folder = mkdtempSync(join(tmpdir(), 'zevra-indirme-'));
  engine.exited.then(() => rm(folder, { recursive: true, force: true })).catch(() => {});
  const responses = new Responses();
  const begun = new Map<string, { url: string; fileName: string; frameId: string }>();
  const running = new Map<string, WatchedDownload>();

  root.on('Browser.downloadWillBegin', ({ guid, url, suggestedFilename, frameId }) => {
    begun.set(guid, { url, fileName: suggestedFilename, frameId });
  });
  root.on('Browser.downloadProgress', ({ guid, state, totalBytes }) => {
    const start = begun.get(guid);
    // The object is made at the first progress event because totalBytes comes with it. Deleting
    // the entry keeps later events from announcing the download again.
    if (start) {
      begun.delete(guid);
      // A frame within a page is no target, and a page that closed itself is none any more.
      closeIfEmpty(engine, start.frameId).catch(() => {});
      const cancel = () => root.send('Browser.cancelDownload', { guid }).catch(() => {});
      const download = new WatchedDownload(responses.for(start.url), start.fileName, totalBytes, cancel);
      running.set(guid, download);
      onDownload(download);
      // saveTo must be called before onDownload returns: a path set after an await comes too late,
      // as the download is already being cancelled.
      if (!download.isWanted) cancel();
    }
    const download = running.get(guid);
    // A download whose first event already says 'completed' passes both halves of this listener in
    // one go.
    if (!download || state === 'inProgress') return;
    running.delete(guid);
    const file = join(folder, guid);
    // A virus scanner may hold the file, which then goes with the folder.
    download.finish(file, state).finally(() => rm(file, { force: true }).catch(() => {}));
  });
  root.on('Target.attachedToTarget', ({ sessionId }) => {
    responses.watch(engine.session(sessionId)).catch(() => {});
  });
  // The listeners above are in place before these commands switch the events on. The caller must
  // await them before it navigates, or the first document's requests could be missed.
  await Promise.all([
    responses.watch(page.session),
    root.send('Browser.setDownloadBehavior', {
      behavior: 'allowAndName',
      downloadPath: folder,
      eventsEnabled: true,
    }),
  ]);
}
