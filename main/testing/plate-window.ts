/*
 * Builds small PDF plates and a core whose browsing windows are plain objects, so that a test can
 * play the part of the portal. Each window the core opens is recorded with its options, and
 * `download` hands a made-up file to the newest one through its `onDownload`. A test therefore
 * opens a window first, then downloads, then awaits `settled` before it looks at the outcome.
 */
import { writeFileSync } from 'node:fs';
import type { BrowsingWindowOptions, Download, ShellPage } from '#shell/types.ts';
import { textPdf } from '#workers/parse/testing/sample-files.ts';
import { levhaOturumKaydi } from '../belge/levha/window-record.ts';
import { testCore } from './test-core.ts';

export const plateOf = (vkn: string, code = '47.11.01', title = 'VERGI LEVHASI') =>
  textPdf([
    [50, 700, title],
    [50, 680, `VERGI KIMLIK NO: ${vkn}`],
    [50, 660, `ANA FAALIYET KODU VE ADI: ${code} - Bakkal ve market`],
  ]);

/** A core whose portal window downloads what the test gives it. */
export async function coreWithWindow() {
  // In the order of opening; `download` takes the last, and does nothing while there is none.
  const windows: (BrowsingWindowOptions & { page: ShellPage })[] = [];
  const core = await testCore({
    platform: {
      networkEnabled: true,
      async openBrowsingWindow(options) {
        let closed = false;
        const page: ShellPage = {
          get closed() {
            return closed;
          },
          async focus() {},
          run: () => Promise.reject(new Error('Sayfa yok.')),
          async reload() {},
          capturePng: async () => new Uint8Array(),
          async close() {
            closed = true;
          },
          // The listener is dropped, so closing a page shows only in its `closed` flag.
          onClosed() {},
        };
        windows.push({ ...options, page });
        return page;
      },
    },
  });
  /** The window's server sends these bytes as a PDF. */
  const download = (
    content: Uint8Array | string,
    fields: Partial<Download> = {},
    result: 'tamam' | 'iptal' = 'tamam',
  ) =>
    windows.at(-1)?.onDownload({
      addresses: ['https://dijital.gib.gov.tr/levha'],
      mimeType: 'application/pdf',
      fileName: '../gizli/levha.pdf',
      totalBytes: 0,
      cancel() {},
      saveTo: (path) => writeFileSync(path, content),
      // Reports the result at once, while the listener is being attached. The content reaches the
      // disk only if the receiver calls `saveTo`.
      onDone: (listener) => listener(result),
      ...fields,
    });
  const settled = async (userId: string) => levhaOturumKaydi(core.router).isleyiciler.get(userId)?.bekle();
  return { core, windows, download, settled };
}
