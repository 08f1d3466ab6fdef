/*
 * Runs the shell against real browser engines and checks what a user or a page would notice. Most
 * tests share one window and one set of dialogs, made before the first test, and reach the shell's
 * own frame through `top` from scripts run in the program's page. Tests that need another network
 * setting, or that tamper with the engine's session, start an engine of their own and close it
 * when they finish. Files go into one temporary folder that is removed at the end. A test that
 * opens a box in the shared window has to answer it, or the next one would find the wrong box.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { currentDesktop } from './desktop/desktop.ts';
import { createDialogs } from './dialogs.ts';
import { type Engine, startEngine } from './engine/engine.ts';
import { holdFolder } from './folder-lock.ts';
import { decodePicture } from './pictures.ts';
import { createSecretStore, LostKeyError } from './secrets.ts';
import { createShell } from './shell.ts';
import { lockAddress, lockSingleInstance } from './single-instance.ts';
import type { Dialogs, Download } from './types.ts';
import { openBrowsingWindow } from './window/browsing-window.ts';
import { openIsolatedPage } from './window/isolated-page.ts';
import { openMainWindow, type ProgramWindow } from './window/main-window.ts';

const folder = mkdtempSync(join(tmpdir(), 'zevra-kabuk-'));
const LOOK = { title: 'Zevra', size: { width: 1200, height: 800 }, backgroundColor: 'white', show: false };
let window: ProgramWindow;
let dialogs: Dialogs;

const openWindowOn = (engine: Engine) =>
  openMainWindow(engine, {
    ...LOOK,
    developerTools: false,
    url: 'zv://app/',
    minSize: { width: 1100, height: 700 },
    policy: {
      // Every address gets the same small page, so the window needs no server.
      answer: async () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: 'sayfa' }),
      allowNavigation: () => true,
      onNewWindow() {},
    },
    bridgeScript: 'globalThis.ask = channel.call;',
    // The bridge echoes: what a page passes to `ask` comes back as the answer, which lets the
    // tests below compare both ends.
    onBridgeCall: async (message) => message,
  });

beforeAll(async () => {
  const engine = await startEngine({ ...LOOK, network: 'yok', offScreen: true });
  const { root, page } = engine;
  // The bounds are set by window id, which the engine gives for a page's target. At 250 %, 13 107
  // becomes 32 767.5 pixels, just within 32 768.
  const { windowId } = await root.send('Browser.getWindowForTarget', { targetId: page.targetId });
  // Windows lets no window go farther on a display that is scaled to 250 %.
  await root.send('Browser.setWindowBounds', { windowId, bounds: { left: -13_107, top: -13_107 } });
  window = await openWindowOn(engine);
  // Without the system's file dialog the shell draws its own, which scripts can operate. The
  // window is passed as a function, so it is looked up when a box is needed.
  dialogs = createDialogs({ ...currentDesktop(), chooseFiles: undefined }, () => window, folder);
});

afterAll(async () => {
  // The engine ends before the folder goes. The retries help where a file is still held for a
  // moment.
  await window.close();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

/** Does something to the box that the shell has drawn over the page. */
async function inBox(script: string): Promise<void> {
  // The request for a box travels to the engine first, so the box may not stand there yet when a
  // test wants to press something.
  await vi.waitUntil(() => window.run("top.document.querySelector('dialog[open]') !== null"));
  // The braces keep `box` local, so that the next script can declare it again.
  await window.run(`{ const box = top.document.querySelector('dialog[open]'); ${script} }`);
}
/**
 * The label has to match the button's whole text, and it goes into the script as it is, so it
 * can't hold a quote.
 */
const press = (label: string) =>
  inBox(`[...box.querySelectorAll('button')].find((button) => button.textContent === '${label}').click()`);
/**
 * Setting the value from a script raises no change event, so the name field stays as it was and
 * the choice arrives only through the list.
 */
const pick = (name: string) => inBox(`box.querySelector('select').value = '${name}'`);

test('the window keeps its least size and runs the menu by its shortcuts, unless the page answers them', async () => {
  // Started out of sight, it stands on the screen now.
  expect((await window.window()).bounds.left).toBeGreaterThanOrEqual(0);
  // Far below the least size given in `openWindowOn`, so the window has to stop at 1100 by 700.
  await window.setSize({ width: 300, height: 300 });
  expect(await window.size()).toEqual({ width: 1100, height: 700 });
  // The page fills what the menu bar leaves, and nothing scrolls around it.
  await vi.waitFor(async () => expect((await window.contentSize()).height).toBeLessThan(700));
  const [click, enlarge] = [vi.fn(), vi.fn()];
  window.setMenu([
    { label: 'Dosya', items: [{ label: 'Yedek al', accelerator: 'CmdOrCtrl+Shift+B', click }] },
    { label: 'Görünüm', items: [{ label: 'Büyüt', accelerator: 'CmdOrCtrl+Plus', click: enlarge }] },
  ]);
  // The menu is drawn in another process after the call returns; a key sent earlier would find no
  // shortcuts.
  await vi.waitUntil(() => window.run("top.document.querySelector('[role=menuitem]') !== null"));
  // The plus sign of a Turkish keyboard.
  const plus = { windowsVirtualKeyCode: 52, code: 'Digit4', key: '+', modifiers: 2 + 8 };
  // Key code 52 is the digit 4, and 2 + 8 holds Ctrl and Shift. The guard goes by the sign '+' and
  // leaves Shift out, which gives 'CmdOrCtrl+Plus'.
  await window.session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...plus });
  await vi.waitUntil(() => enlarge.mock.calls.length > 0);
  // The guard names letters by key code, so 66 is what makes this 'CmdOrCtrl+Shift+B'. It must be
  // cancelable, or the page couldn't claim it.
  const pressKeys = `document.body.dispatchEvent(new KeyboardEvent('keydown',
    { keyCode: 66, key: 'B', ctrlKey: true, shiftKey: true, bubbles: true, cancelable: true }))`;
  await window.run(pressKeys);
  // Now the page answers the key itself, so the second press must not reach the menu. The listener
  // stays in the shared page after this test.
  await window.run(`addEventListener('keydown', (event) => event.preventDefault()); ${pressKeys}`);
  await vi.waitUntil(() => click.mock.calls.length > 0);
  // Two presses, one click: only the first was left to the menu.
  expect(click).toHaveBeenCalledOnce();
});

test('the window opens, bridge and all, on an engine that takes no script while a page is on its way', async () => {
  const engine = await startEngine({ ...LOOK, network: 'yok' });
  onTestFinished(() => engine.close());
  const { session } = engine.page;
  const send = session.send.bind(session);
  const navigationEnded = Promise.withResolvers<void>();
  // Holds back the registration of scripts until a navigation has been answered. An opening that
  // waited for the registration before it navigated would hang here for ever.
  session.send = async (method, ...params) => {
    if (method === 'Page.addScriptToEvaluateOnNewDocument') await navigationEnded.promise;
    const answer = await send(method, ...params);
    if (method === 'Page.navigate') navigationEnded.resolve();
    return answer;
  };
  const slow = await openWindowOn(engine);
  // The echo proves that the bridge reached the page although its script was registered late.
  expect(await slow.run("ask({ name: 'yankı' })")).toEqual({ name: 'yankı' });
  expect(await slow.callShell('shellContentArea')).toMatchObject({ x: 0 });
});

test('a window whose page a policy blocks tells so, and doesn’t wait for it out of sight', async () => {
  const engine = await startEngine({ ...LOOK, network: 'yok' });
  onTestFinished(() => engine.close());
  const { session } = engine.page;
  const send = session.send.bind(session);
  // The navigation itself goes through; only its answer is changed to the error that a blocking
  // policy gives.
  session.send = async (method, ...params) => {
    const answer = await send(method, ...params);
    const errorText = 'net::ERR_BLOCKED_BY_ADMINISTRATOR';
    return method === 'Page.navigate' ? { ...answer, errorText } : answer;
  };
  // The message has to name the policy, so that the reader knows which setting to look for.
  await expect(openWindowOn(engine)).rejects.toThrow('URLAllowlist');
});

test('a call with long lists, and an answer as long, arrive whole', async () => {
  // The emoji takes two UTF-16 units, so a text cut between them would show. The two long lists
  // have an empty one between them, which must stay a list.
  const rows = 'Array.from({ length: 30_000 }, (_, id) => ({ id, name: "Işık 😀" }))';
  const echo = `ask({ name: 'tablo', payload: { title: 'Satır', rows: ${rows}, none: [], last: ${rows} } })`;
  // The comparison runs in the page and only its outcome comes back. Each row's id must equal its
  // place, so lost or swapped pieces are noticed.
  expect(
    await window.run(`${echo}.then(({ name, payload: { title, rows, none, last } }) =>
      [name, title, none.length, last.length, rows.every(({ id, name }, at) => id === at && name === 'Işık 😀')])`),
  ).toEqual(['tablo', 'Satır', 0, 30_000, true]);
});

test.each([
  ['yok', false],
  ['yerel', true],
] as const)(
  'whether an engine with the network "%s" reaches a server on this computer: %s',
  async (network, reaches) => {
    const server = createServer((_, response) => response.end('sayfa'));
    // Port 0 lets the system choose a free one, which is read from the server's address
    // afterwards.
    await once(server.listen(0, '127.0.0.1'), 'listening');
    onTestFinished(() => void server.close());
    const engine = await startEngine({ ...LOOK, network });
    onTestFinished(() => engine.close());
    const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
    // A navigation that succeeds has no error text. With the network 'yok' even a numeric address
    // fails as a name that can't be resolved.
    const { errorText } = await engine.page.session.send('Page.navigate', { url });
    expect(errorText).toBe(reaches ? undefined : 'net::ERR_NAME_NOT_RESOLVED');
  },
  60_000,
);

test('a message box gives the pressed button', async () => {
  // Not awaited yet: the promise settles only when a button is pressed, which the next step does.
  const asked = dialogs.messageBox({
    kind: 'question',
    title: 'Zevra',
    message: '?',
    buttons: ['Evet', 'Hayır'],
  });
  await press('Evet');
  expect(await asked).toBe(0);
});

test('the file dialog of the shell goes through folders, filters files and asks before it overwrites', async () => {
  mkdirSync(join(folder, 'Şirket'));
  // The ending in capitals checks that the filter 'xlsx' ignores case; the text file is there to
  // be left out.
  for (const name of ['mizan.XLSX', 'not.txt']) writeFileSync(join(folder, 'Şirket', name), '');
  const filters = [{ name: 'Excel', extensions: ['xlsx'] }];
  const opened = dialogs.openFiles({ title: 'Mizan', filters, multiple: false });
  await pick('Şirket');
  // With a folder chosen, this button goes into the folder instead of ending the dialog.
  await press('Seç');
  // Each folder is shown in a new box, so the test waits for the new list before it looks for the
  // text file.
  await vi.waitUntil(() => window.run("top.document.querySelector('dialog option')?.value === 'mizan.XLSX'"));
  expect(await window.run("top.document.querySelectorAll('dialog option[value$=txt]').length")).toBe(0);
  await pick('mizan.XLSX');
  await press('Seç');
  expect(await opened).toEqual([join(folder, 'Şirket', 'mizan.XLSX')]);

  // The suggested file exists since the steps above, so accepting it must raise the question.
  const saved = dialogs.saveFile({
    title: 'Kaydet',
    filters,
    defaultPath: join(folder, 'Şirket', 'mizan.XLSX'),
  });
  await press('Kaydet');
  await vi.waitUntil(() =>
    window.run("top.document.querySelector('dialog[open] h1')?.textContent === 'Dosya zaten var'"),
  );
  // Refusing to overwrite leads back to the file dialog, with `saved` still open.
  await press('Vazgeç');
  await vi.waitUntil(() => window.run("top.document.querySelector('dialog[open] input') !== null"));
  // A whole path leads out of the folder.
  const typed = JSON.stringify(join(folder, 'yeni.xlsx'));
  // The focus matters, because the key below goes to whatever element holds it.
  await inBox(`Object.assign(box.querySelector('input'), { value: ${typed} }).focus()`);
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13 };
  // Only a real key press makes the browser send the form by itself; an event made by a script
  // wouldn't. Its text '\r' is what counts as Enter in the field.
  await window.session.send('Input.dispatchKeyEvent', { type: 'keyDown', text: '\r', ...enter });
  expect(await saved).toBe(join(folder, 'yeni.xlsx'));
});

test('the window waits while a dialog of the system asks', async () => {
  const covered = () => window.run<boolean>('top.document.body.inert');
  const chooseFiles = async () => [String(await covered())];
  const system = createDialogs({ ...currentDesktop(), chooseFiles }, () => window, folder);
  expect(await system.openFolder({ title: 'Klasör' })).toBe('true');
  // The cover has to be gone once the answer is there.
  expect(await covered()).toBe(false);
});

test('where the system’s dialog is blocked, the shell draws its own', async () => {
  // The system's dialog fails at once, so the box that is pressed below can only be the shell's.
  const chooseFiles = () => Promise.reject(new Error('engellendi'));
  const warn = vi.fn();
  const blocked = createDialogs({ ...currentDesktop(), chooseFiles }, () => window, folder, warn);
  const chosen = blocked.openFolder({ title: 'Klasör' });
  await press('Vazgeç');
  // Cancelling gives null, and the failure is reported a single time.
  expect([await chosen, warn.mock.calls.length]).toEqual([null, 1]);
});

test('a picture is cut, scaled and written anew; other bytes are none', async () => {
  const source = await decodePicture(window, await window.capturePng());
  // Cropping and resizing only note what to take; the engine draws when `toJpeg` asks for bytes.
  const picture = source?.crop({ x: 10, y: 10, width: 100, height: 100 }).resize({ width: 40, height: 40 });
  const again = picture && (await decodePicture(window, await picture.toJpeg(85)));
  // The size comes from decoding the written bytes again, not from what was asked for.
  expect(again).toMatchObject({ width: 40, height: 40 });
  expect(await decodePicture(window, Buffer.from('metin'))).toBeNull();
});

test('an isolated page is read by a script and can neither leave nor open anything', async () => {
  const html =
    '<title>x</title><p>Sıfırlansın mı?</p><a href="https://baska.example/" target="_blank">git</a>';
  const page = await openIsolatedPage({ html, title: 'Sıfırla', size: LOOK.size, show: false });
  // Tries three ways out: a link to a new tab, `open` and a change of address. The pause of 100 ms
  // gives a navigation time to happen before the page is examined.
  const script = `document.querySelector('a').click(); open('https://baska.example/');
    location.href = 'https://baska.example/'; new Promise((resolve) => setTimeout(resolve, 100));`;
  await page.run(script);
  // The page is still the one from the data address, and the title given to the window has
  // replaced the 'x' of its HTML.
  expect(
    await page.run('[document.title, document.querySelector("p").textContent, location.protocol]'),
  ).toEqual(['Sıfırla', 'Sıfırlansın mı?', 'data:']);
  const closed = vi.fn();
  page.onClosed(closed);
  await page.close();
  expect(closed).toHaveBeenCalledOnce();
});

test('a script whose page crashes fails instead of waiting for ever', async () => {
  const page = await openIsolatedPage({ html: '', title: 'Boş', size: LOOK.size, show: false });
  // The expectation is attached before the crash, so the rejection finds a handler whenever it
  // comes.
  const hanging = expect(page.run('new Promise(() => {})')).rejects.toThrow('süreci');
  // The command itself may fail as its page dies, which isn't what is tested.
  page.session.send('Page.crash').catch(() => {});
  await hanging;
  await page.close();
});

test('downloads of a browsing window tell where they come from, and only the wanted ones are kept', async () => {
  // '/eski' redirects to the PDF, and other addresses give a page whose link opens '/eski' in a
  // new tab.
  const server = createServer(({ url }, response) => {
    if (url === '/eski') response.writeHead(302, { Location: '/levha.pdf' }).end();
    else if (url?.endsWith('.pdf'))
      response.writeHead(200, { 'Content-Type': 'application/pdf' }).end('%PDF-1.4');
    else
      response
        .writeHead(200, { 'Content-Type': 'text/html' })
        .end('<a href="/eski" target="_blank">levha</a>');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const target = join(folder, 'levha.pdf');
  const downloads: Download[] = [];
  const results: string[] = [];
  const page = await openBrowsingWindow({
    url,
    title: 'Vergi levhası',
    size: LOOK.size,
    show: false,
    onDownload(download) {
      downloads.push(download);
      // Only the first download gets a target. The second is left without one and has to end as
      // 'iptal'.
      if (downloads.length === 1) download.saveTo(target);
      download.onDone((result) => results.push(result));
    },
  });
  for (const count of [1, 2]) {
    // A script can fail while the page is still loading; that counts as not ready yet.
    await vi.waitUntil(() => page.run("document.querySelector('a') !== null").catch(() => false));
    await page.run("document.querySelector('a').click()");
    await vi.waitUntil(() => results.length === count);
  }
  expect(results).toEqual(['tamam', 'iptal']);
  expect(readFileSync(target, 'utf8')).toBe('%PDF-1.4');
  // The addresses list the redirect from its start, so both the link's and the file's own are
  // there.
  expect(downloads[0]).toMatchObject({
    addresses: [`${url}/eski`, `${url}/levha.pdf`],
    mimeType: 'application/pdf',
    fileName: 'levha.pdf',
  });
  // The tab in which the file was to open has nothing to show.
  await vi.waitUntil(async () => {
    const { targetInfos } = await page.engine.root.send('Target.getTargets');
    return targetInfos.filter(({ type }) => type === 'page').length === 1;
  });
  await page.close();
  server.close();
});

test('a browsing window ends with the program, and nothing of it stays on the disk', async () => {
  const temporary = join(folder, 'gecici');
  mkdirSync(temporary);
  // Node takes its temporary folder from TEMP on Windows and from TMPDIR elsewhere. Pointing it to
  // an empty folder makes what the window leaves there countable.
  vi.stubEnv(process.platform === 'win32' ? 'TEMP' : 'TMPDIR', temporary);
  const kept = () => readdirSync(temporary).filter((name) => name.startsWith('zevra-pencere-'));
  const shell = createShell({ name: 'Zevra', stateDir: join(folder, 'durum') });
  const page = await shell.openBrowsingWindow({
    url: 'about:blank',
    title: 'Vergi levhası',
    size: LOOK.size,
    show: false,
    onDownload() {},
  });
  // One folder while the window is open shows that the name is right; without this check an empty
  // list at the end would prove nothing.
  expect(kept()).toHaveLength(1);
  // The page isn't closed by the test: ending the shell has to do that and remove its folder.
  await shell.close();
  expect([page.closed, kept()]).toEqual([true, []]);
  vi.unstubAllEnvs();
});

test('a second start hands its arguments over; the lock of a killed instance is taken', async () => {
  const started: string[][] = [];
  const unlock = await lockSingleInstance(folder, (args) => started.push(args));
  // Neither an HTTP request nor a list without texts is a start. Both connections are closed
  // before the real one comes, and neither may show up in `started`.
  for (const noise of ['GET / HTTP/1.1', '[1]'])
    await new Promise((closed) => connect(lockAddress(folder)).end(noise).on('close', closed));
  // Null tells the second start that another instance runs and has taken its arguments.
  expect(await lockSingleInstance(folder, () => {}, ['zevra', 'package.json'])).toBeNull();
  await vi.waitUntil(() => started.length > 0);
  // The relative path arrives whole, since the first instance may run in another working folder.
  expect(started).toEqual([['zevra', resolve('package.json')]]);
  unlock?.();
});

test('a folder in which somebody else’s program works is refused until that one ends', () => {
  const state = join(folder, 'ortak');
  const leave = holdFolder(state);
  expect(() => holdFolder(state)).toThrow('başka bir kullanıcının');
  leave();
  // The folder can be held again after the first holder has left; the second pair of brackets
  // releases it at once.
  holdFolder(state)();
});

test('a key that the system no longer opens is told apart from a missing one, and can be renewed', () => {
  // Reading fails as a lost key until a renewal is asked for, which gives one of the 32 bytes that
  // the store demands.
  const keys = (renew: boolean) => {
    if (renew) return Buffer.alloc(32, 9);
    throw new LostKeyError('Anahtar açılmadı.');
  };
  const store = createSecretStore(keys);
  expect([store.available(), store.isLost()]).toEqual([false, true]);
  // The failure was remembered, so only the renewal replaces it; asking again wouldn't read the
  // key anew.
  store.renew();
  expect([store.available(), store.isLost()]).toEqual([true, false]);
  expect(store.unseal(store.seal('parola'))).toBe('parola');
  // A key of 0 bytes fails the length check with an ordinary error, so the store is unavailable
  // but the key isn't lost.
  const silent = createSecretStore(() => Buffer.alloc(0));
  expect([silent.available(), silent.isLost()]).toEqual([false, false]);
});

test('a secret opens with the key that sealed it, and nothing is sealed without one', () => {
  const store = createSecretStore(() => Buffer.alloc(32, 7));
  const blob = store.seal('parola ğ');
  expect(store.unseal(blob)).toBe('parola ğ');
  // GCM checks its tag when the text is finished, so another key raises an error instead of giving
  // garbled text.
  expect(() => createSecretStore(() => Buffer.alloc(32, 8)).unseal(blob)).toThrow();
  const without = createSecretStore(() => {
    throw new Error();
  });
  // Asking whether the store is available swallows the failure, while sealing raises one with the
  // store's own message.
  expect(without.available()).toBe(false);
  expect(() => without.seal('x')).toThrow('İşletim sisteminin anahtar deposu kullanılamıyor.');
});
