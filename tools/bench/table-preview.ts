// "Tüm satırları göster" for a table of 50,000 rows: they come from the window, and their page goes back to it.
import { registerIpc } from '#main/router/ipc.ts';
import { BRIDGE_SCRIPT } from '#main/start/window/main-window.ts';
import { testCore } from '#main/testing/test-core.ts';
import { startEngine } from '#shell/engine/engine.ts';
import { openMainWindow } from '#shell/window/main-window.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const ROWS = 50_000;
const ROUNDS = 4;
/**
 * The engine and the window get the same look, and its size is also the window's least size.
 */
const LOOK = {
  title: 'Zevra',
  size: { width: 1500, height: 950 },
  backgroundColor: 'white',
  show: false,
  developerTools: false,
};

/**
 * This text runs in the page, so the 50,000 rows are built there and not on the main thread that
 * is measured. The answer's HTML comes in pieces, which are joined before counting; one row is
 * taken off for the heading, so 50,001 row tags give 50,000.
 */
const askForPage = `(async () => {
  const columns = [
    { key: 'kod', label: 'Hesap kodu' },
    { key: 'ad', label: 'Hesap adı' },
    ...['borc', 'alacak', 'bakiye', 'once'].map((key) => ({ key, label: key, type: 'para' })),
  ];
  const rows = Array.from({ length: ${ROWS} }, (_, n) => ({
    kod: '120.' + n, ad: 'Işık Ticaret ' + n + ' A.Ş.', borc: n * 100, alacak: n * 50, bakiye: n * 50, once: n,
  }));
  const answer = await zv.invoke('rapor.preview', { tur: 'tablo', tam: true, title: 'Hesaplar', columns, rows });
  if (!answer.ok) throw new Error(answer.error.message);
  return answer.data.html.join('').match(/<tr>/g).length - 1;
})()`;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore();
  await core.signedIn('sahip');
  const engine = await startEngine({ ...LOOK, network: 'yok' });
  const window = await openMainWindow(engine, {
    ...LOOK,
    url: 'zv://app/',
    minSize: LOOK.size,
    policy: {
      // Each request gets an empty page: the test needs only the bridge script, through which the
      // page's call reaches the router.
      answer: async () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: '' }),
      allowNavigation: () => true,
      onNewWindow() {},
    },
    bridgeScript: BRIDGE_SCRIPT,
    onBridgeCall: registerIpc(core.router, core.deps.logger),
  });
  const stretches: number[] = [];
  // Only the main thread's own processor time counts, so waiting while the page builds its rows or
  // counts the answer adds nothing. The best of four rounds is kept.
  for (let round = 0; round < ROUNDS; round++)
    stretches.push(
      await longestStretch(async () => {
        // A cut table would be cheaper to send, so a wrong row count stops the measurement.
        if ((await window.run<number>(askForPage)) !== ROWS) throw new Error('Satırlar eksik geldi.');
      }),
    );
  await window.close();
  return [
    {
      name: '50.000 satırlık tablonun tümü gösterilirken en uzun duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
