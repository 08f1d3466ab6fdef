import { readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { closeDialog } from '../actions/dialogs.ts';
import { typeInto } from '../actions/fields.ts';
import { probePage, reloadAndWait, settle, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const OWNER = 'smoke';

/** The page has its bridge and nothing else: no module, no process, no way to a server. */
export async function probeSecurity(scene: Scene): Promise<void> {
  const requests: string[] = [];
  // Without a network every address fails: this one would answer.
  const server = createServer((request, response) => {
    requests.push(request.url ?? '');
    response.setHeader('Access-Control-Allow-Origin', '*').end('açık');
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  scene.atEnd(() => server.close());
  const { port } = server.address() as AddressInfo;
  const address = `http://127.0.0.1:${port}/sinama`;
  scene.check('sınama sunucusu yanıt verir', await (await fetch(address)).text(), 'açık');

  scene.expectError(address);
  const seen = await scene.stage.window.run(`(async () => ({
    nodeRequire: typeof require,
    nodeProcess: typeof process,
    bridgeKeys: Object.keys(window.zv).sort(),
    externalFetch: await fetch(${JSON.stringify(address)}).then(() => 'acik', () => 'engellendi'),
  }))()`);
  scene.check('pencere', seen, {
    ...{ nodeRequire: 'undefined', nodeProcess: 'undefined' },
    ...{ bridgeKeys: ['invoke', 'on'], externalFetch: 'engellendi' },
  });
  scene.check('sunucuya ulaşan istekler', requests, ['/sinama']);
}

/** What a fresh company lacks stands on its overview as missing, never as zero. */
export async function capturePano(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await new User(window).opens('/');
  await settle(window);
  const { text } = await probePage(window);
  scene.check('sıfır görünen tutarlar', text.match(/(?:^|\s)0,00 ₺/g) ?? [], []);
  const panels = await window.run<number>(`document.querySelectorAll('section[data-state]').length`);
  scene.check('paneller', panels > 0);
}

/** Reports reach the disk as real PDF files, from a service and from a table on the screen. */
export async function smokeReports(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  const folder = join(dataDir, 'smoke-cikti');
  const pdfFilesIn = () => readdirSync(folder).filter((name) => name.endsWith('.pdf'));
  const hasPdfHeader = (name: string) =>
    readFileSync(join(folder, name)).subarray(0, 5).toString('latin1') === '%PDF-';

  const sample = await scene.call('rapor.generateSample', { format: 'pdf' });
  if (sample.status !== 'ok') throw new Error('Örnek PDF üretilemedi.');
  const before = pdfFilesIn();
  scene.check('örnek rapor', before.map(hasPdfHeader), [true]);

  const user = new User(window);
  await user.opens('/yonetim/sirketler');
  await user.presses('PDF olarak dışa aktar');
  await user.presses('PDF olarak kaydet', '[data-pencere="rapor-al"]');
  const deadline = Date.now() + 20_000;
  const added = () => pdfFilesIn().filter((name) => !before.includes(name));
  while (!added().length && Date.now() < deadline) await settle(window, 250, 500);
  scene.check('tablonun raporu', added().map(hasPdfHeader), [true]);
  await closeDialog(window);
}

/** Whoever signs out finds the sign-in screen, and his work again behind it. */
export async function probeLoginRemember(scene: Scene): Promise<void> {
  const { window, password } = scene.stage;
  await scene.call('auth.logout', {});
  scene.atEnd(async () => {
    const { user } = await scene.call('auth.status', {});
    if (!user) await scene.call('auth.login', { username: OWNER, password });
  });
  scene.check('giriş ekranı', (await reloadAndWait(window, 'giris')).ok);
  scene.check('hatırlama seçeneği', await window.run(`document.getElementById('giris-hatirla') !== null`));
  await typeInto(window, '#giris-kullanici', OWNER);
  await typeInto(window, '#giris-parola', password);
  await new User(window).presses('Giriş yap', 'body');
  scene.check('ana ekran', await waitUntil(window, `document.body.dataset.zvScreen === 'ana'`));
}
