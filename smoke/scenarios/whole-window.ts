/*
 * Tries the main window as a whole: what its page can reach, what a fresh company's overview
 * shows, and whether search, PDF output and signing in work from start to end. Scripts run in the
 * page read its state, and outside evidence is set beside it where the page alone can't prove the
 * point: the request list of a local server, or files on disk. Waits stand before reads where a
 * page or a file may not be ready yet.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { closeDialog } from '../actions/dialogs.ts';
import { typeInto } from '../actions/fields.ts';
import { activeSection } from '../actions/help-frame.ts';
import { choosePaletteRow, openPalette, paletteRows } from '../actions/palette.ts';
import { PATIENCE_MS } from '../patience.ts';
import { capturePng, probePage, reloadAndWait, settle, waitUntil } from '../probes.ts';
import { ownerReturns } from '../scene/owner.ts';
import type { Scene } from '../scene/scene.ts';
import { until } from '../scene/until.ts';
import { OWNER } from '../set-up.ts';
import { User } from '../user.ts';

/** The page has its bridge and nothing else: no module, no process, no way to a server. */
export async function probeSecurity(scene: Scene): Promise<void> {
  const requests: string[] = [];
  // Without a network every address fails: this one would answer.
  const server = createServer((request, response) => {
    requests.push(request.url ?? '');
    // The open origin header rules out the browser's cross-origin check as the reason for a failed
    // fetch, which leaves the page's own policy to refuse it.
    response.setHeader('Access-Control-Allow-Origin', '*').end('açık');
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  scene.atEnd(() => server.close());
  const { port } = server.address() as AddressInfo;
  const address = `http://127.0.0.1:${port}/sinama`;
  // Asked from Node first, this shows that the address works and leaves the single /sinama entry
  // that the last check allows.
  scene.check('sınama sunucusu yanıt verir', await (await fetch(address)).text(), 'açık');

  // The refused request may report an error with this address, so it is announced before the
  // script runs. In the script the listener comes before the fetch, or the violation event could
  // be missed.
  scene.expectError(address);
  // The browser has no way to a server either: only the page's own policy tells that it refused.
  const seen = await scene.stage.window.run(`(async () => {
    const refused = new Promise((told) => {
      document.addEventListener('securitypolicyviolation', told, { once: true });
      setTimeout(told, ${PATIENCE_MS}, {});
    });
    const externalFetch = await fetch(${JSON.stringify(address)}).then(() => 'acik', () => 'engellendi');
    return {
      nodeRequire: typeof require,
      nodeProcess: typeof process,
      bridgeKeys: Object.keys(window.zv).sort(),
      externalFetch,
      refusedBy: (await refused).effectiveDirective,
    };
  })()`);
  // If no violation is reported within PATIENCE_MS, the timer answers with an empty object and
  // refusedBy is undefined: the check fails instead of hanging.
  scene.check('pencere', seen, {
    nodeRequire: 'undefined',
    nodeProcess: 'undefined',
    bridgeKeys: ['invoke', 'on'],
    externalFetch: 'engellendi',
    refusedBy: 'connect-src',
  });
  scene.check('sunucuya ulaşan istekler', requests, ['/sinama']);
}

/** Only records that somebody enters can fill these. */
const WAITING_CARDS = [
  'Son analizler',
  'Nakit ve banka',
  'Banka ödemeleri',
  '30 gün sonu tahmini',
  'Teşvik ve destekler',
  'Limit kullanımı',
  'Kovenant durumu',
  'Teminat kayıt tutarı',
];

/** What a fresh company lacks stands on its overview as missing, never as zero. */
export async function capturePano(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  await new User(window).opens('/');
  await settle(window);
  // The program's first backup may still be under way.
  const backupCard = `document.querySelector('section[aria-label="Yedek"]')`;
  // Until then this card would stand among the waiting ones and spoil the comparison with
  // WAITING_CARDS. A card that is not on the page also ends the wait.
  await waitUntil(window, `${backupCard}?.dataset.state !== 'bekliyor'`);
  const { heading, text } = await probePage(window);
  // One script without a pause in it takes all three readings from the same state of the page.
  const seen = await window.run<{ usageBars: number; waiting: string[]; filledCards: number }>(`(() => {
    const inState = (state) => [...document.querySelectorAll('section[data-state="' + state + '"]')];
    return {
      usageBars: document.querySelectorAll('[role="meter"], meter').length,
      waiting: inState('bekliyor').map((card) => card.getAttribute('aria-label')),
      filledCards: inState('dolu').length,
    };
  })()`);
  scene.check('başlık', heading, 'Genel Bakış');
  // The lookbehind wants a space or the start of the text before the zero, so 100,00 ₺ is not
  // taken for 0,00 ₺. match gives null when nothing is found, hence the empty list.
  scene.check('sıfır görünen tutarlar', text.match(/(?<!\S)0,00 ₺/g) ?? [], []);
  scene.check('kullanım çubukları', seen.usageBars, 0);
  scene.check('bekleyen kartlar', seen.waiting, WAITING_CARDS);
  scene.check('dolu kartlar', seen.filledCards > 0);
  await capturePng(window, join(dataDir, 'smoke-pano.png'));
}

/**
 * The searched words do not occur in the expected title, so the row can't have been found by that
 * title alone.
 */
const SMOKE_SEARCH_TEXT = 'beni hatırla';
const SMOKE_SEARCH_EXPECT = 'Giriş yapma';

/** The search also finds what the booklet says, and opens it there. */
export async function smokeSearch(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  await new User(window).opens('/');
  await settle(window);
  await openPalette(window, SMOKE_SEARCH_TEXT, SMOKE_SEARCH_EXPECT);
  const options = await paletteRows(window);
  scene.check('found', options[0]?.includes(SMOKE_SEARCH_EXPECT));
  await capturePng(window, join(dataDir, 'smoke-arama.png'));
  await choosePaletteRow(window);
  scene.check('açılan bölüm', await activeSection(window, 'giris--beni-hatirla'), 'giris--beni-hatirla');
  const navigatedTo = await window.run('location.hash');
  scene.check('navigatedTo', navigatedTo, '#/yonetim/yardim?konu=giris--beni-hatirla');
}

/** Reports reach the disk as real PDF files, from a service and from a table on the screen. */
export async function smokeReports(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  const folder = join(dataDir, 'smoke-cikti');
  // Reads the folder anew at each call and throws if it does not exist, so it is first called
  // after the sample report.
  const pdfFilesIn = () => readdirSync(folder).filter((name) => name.endsWith('.pdf'));
  const hasPdfHeader = (name: string) =>
    readFileSync(join(folder, name)).subarray(0, 5).toString('latin1') === '%PDF-';

  const sample = await scene.call('rapor.generateSample', { format: 'pdf' });
  if (sample.status !== 'ok') throw new Error('Örnek PDF üretilemedi.');
  // Kept to tell the table's file from the sample. The expected [true] also means exactly one PDF,
  // so the folder must hold none beforehand.
  const before = pdfFilesIn();
  scene.check('örnek rapor', before.map(hasPdfHeader), [true]);

  const user = new User(window);
  await user.opens('/yonetim/sirketler');
  await user.presses('PDF olarak dışa aktar');
  await user.presses('PDF olarak kaydet', '[data-pencere="rapor-al"]');
  const added = () => pdfFilesIn().filter((name) => !before.includes(name));
  // A file can have its name before its content, so the wait is for the PDF header and not for the
  // name.
  await until(() => added().some(hasPdfHeader), 'Tablonun PDF dosyası yazılmadı.');
  scene.check('tablonun raporu', added().length, 1);
  await closeDialog(window);
}

/** Whoever signs out finds the sign-in screen, and his work again behind it. */
export async function probeLoginRemember(scene: Scene): Promise<void> {
  const { window, password } = scene.stage;
  ownerReturns(scene);
  // The sign-out is a direct call and not a press in the page, so the window is reloaded before
  // the sign-in screen is looked for.
  await scene.call('auth.logout', {});
  scene.check('giriş ekranı', (await reloadAndWait(window, 'giris')).ok);
  const seen = await window.run(`({
    rememberText: document.body.innerText.includes('Beni hatırla'),
    rememberCheckbox: document.getElementById('giris-hatirla') !== null,
    username: document.getElementById('giris-kullanici')?.value,
    suggestions: document.querySelectorAll('#giris-kullanicilar option').length,
  })`);
  const form = { rememberText: true, rememberCheckbox: true, username: OWNER, suggestions: 1 };
  scene.check('giriş formu', seen, form);
  await typeInto(window, '#giris-kullanici', OWNER);
  await typeInto(window, '#giris-parola', password);
  await new User(window).presses('Giriş yap', 'body');
  scene.check('ana ekran', await waitUntil(window, `document.body.dataset.zvScreen === 'ana'`));
}
