/*
 * Opens one real window on a small page written to a temporary folder and drives it from outside
 * with scripts run in the page. Bridge calls, addresses sent to the browser and requests that
 * reach a local server are collected in arrays, which the tests compare with what the page
 * attempted. The window and these arrays are shared and never reset, so the tests depend on their
 * order.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createShell } from '#shell/shell.ts';
import type { MainWindow, Shell } from '#shell/types.ts';
import { createMainWindow } from './main-window.ts';

const folder = mkdtempSync(join(tmpdir(), 'zevra-pencere-'));
const rendererDir = join(folder, 'renderer');
/**
 * Read by position in the test of the calls, so no test before that one may invoke anything.
 */
const calls: { message: unknown; senderUrl: string }[] = [];
const opened: string[] = [];
const reached: string[] = [];
/**
 * Read anew for each answer, so a test can set the length of the note just before it calls.
 */
let noteLength = 0;
/**
 * Stands for the world outside: whatever arrives here has got past the window.
 */
const outside = createServer((request, response) => {
  reached.push(request.url ?? '');
  response.end();
});
let shell: Shell;
let window: MainWindow;
const earlyErrors: string[] = [];
let outsideUrl: string;

beforeAll(async () => {
  mkdirSync(rendererDir);
  writeFileSync(
    join(rendererDir, 'index.html'),
    '<!doctype html><title>a</title><script src="a.js"></script><body data-zv-screen="ana"><iframe src="zv://app/yardim/a"></iframe>',
  );
  // Runs from the head, before the body exists, so it shows that the bridge is there before the
  // page's first script.
  writeFileSync(join(rendererDir, 'a.js'), "window.early = typeof zv.invoke; console.error('erken hata');");
  // Lies beside the served folder, not in it, as the target for a path that climbs out.
  writeFileSync(join(folder, 'gizli.txt'), 'gizli');
  // Port 0 lets the system choose a free one, which is read back for the address.
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  outsideUrl = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
  shell = createShell({ name: 'Zevra', stateDir: join(folder, 'durum') });
  // Replaced before the window is made, so that addresses are noted and no browser starts.
  shell.openExternal = async (url) => void opened.push(url);
  window = await createMainWindow(shell, {
    rendererDir,
    dynamicRoutes: [
      async (path) =>
        path.startsWith('/yardim/')
          ? { status: 200, headers: { 'Content-Type': 'text/html' }, body: `kitapçık ${path}` }
          : undefined,
    ],
    isDev: false,
    show: false,
    async onBridgeCall(message, senderUrl) {
      calls.push({ message, senderUrl });
      return { ok: true, data: { url: 'zv://app/belge', note: 'ğ'.repeat(noteLength) } };
    },
  });
  // The listener comes only after the window has been made; the error that a.js logs on loading
  // must reach it all the same.
  window.onPageError((text) => earlyErrors.push(text));
});

afterAll(async () => {
  outside.close();
  // The shell's state lies in the folder too, so it is closed before the folder is removed.
  await shell.close();
  rmSync(folder, { recursive: true, force: true });
});

test('the page runs from the private scheme, its frame from a dynamic route, and only the page has the bridge', async () => {
  expect(await window.run('early')).toBe('function');
  expect(earlyErrors).toEqual(['erken hata']);
  expect(await window.run('document.body.innerText', '/yardim/')).toBe('kitapçık /yardim/a');
  expect(await window.run('typeof zv', '/yardim/')).toBe('undefined');
  // The encoded slash keeps the dots inside one path segment, so the page's URL parser doesn't
  // resolve them and the request goes out as written. Decoded, it names ../gizli.txt.
  expect(
    await window.run("fetch('/%2e%2e%2fgizli.txt').then(async (r) => [r.status, await r.text()])"),
  ).toEqual([403, 'Erişim engellendi']);
  expect(await window.run("fetch('/yok.js').then((r) => r.status)")).toBe(404);
});

test('a call crosses with its context and comes back, its addresses untouched; a name that is too long never leaves the page', async () => {
  const script =
    "zv.invoke('kur.latest', { a: 'ğ' + location.origin }, { gecici: true, work: 'w' }).then((r) => r.data.url === 'zv:' + '//app/belge')";
  expect(await window.run(script)).toBe(true);
  expect(calls).toEqual([
    {
      message: {
        name: 'kur.latest',
        payload: { a: 'ğhttps://app.zv.invalid' },
        context: { gecici: true, work: 'w' },
      },
      senderUrl: 'zv://app/index.html',
    },
  ]);
  // 101 characters are one too many: the bridge answers by itself, and calls stays at one entry.
  expect(await window.run("zv.invoke('a'.repeat(101))")).toEqual({
    ok: false,
    error: { code: 'DOGRULAMA', message: 'İşlem adı geçersiz.' },
  });
  // 100 characters still pass. The undefined payload becomes {}, and the text 'true' is not the
  // value true, so nothing is added and the context is left out altogether.
  await window.run("zv.invoke('a'.repeat(100), undefined, { gecici: 'true' })");
  expect(calls.slice(1)).toMatchObject([{ message: { name: 'a'.repeat(100), payload: {} } }]);
  expect(calls[1]?.message).not.toHaveProperty('context');
  // The bridge object is frozen, so the assignment changes nothing, whether it throws or is
  // ignored.
  expect(await window.run("try { 'use strict'; zv.invoke = 1 } catch {} typeof zv.invoke")).toBe('function');
});

test('a long answer arrives whole', async () => {
  noteLength = 200_000;
  // Compared inside the page, so only a boolean has to come back through run.
  expect(await window.run("zv.invoke('kur.latest').then((r) => r.data.note === 'ğ'.repeat(200_000))")).toBe(
    true,
  );
});

test('an event reaches every listener of its name until it unsubscribes', async () => {
  await window.run(`window.heard = [];
    window.stop = zv.on('veri.degisti', (p) => heard.push(['a', p.n]));
    zv.on('veri.degisti', (p) => heard.push(['b', p.n])); zv.on('fx.updated', () => heard.push('x'));`);
  window.send('veri.degisti', { n: 1 });
  // The second stop finds its listener already gone from the set and does nothing.
  await window.run('stop(); stop();');
  window.send('veri.degisti', { n: 2 });
  expect(await window.run('heard')).toEqual([
    ['a', 1],
    ['b', 1],
    ['b', 2],
  ]);
});

test('nothing outside the program is loaded, reached or navigated to, and no permission is given', async () => {
  const script = `(async () => {
    const picture = new Image();
    const failed = (target) => new Promise((r) => { target.onerror = () => r('hata'); target.onload = target.onopen = () => r('açıldı'); });
    const loading = failed(picture);
    picture.src = '${outsideUrl}/resim';
    return [
      await loading,
      await fetch('${outsideUrl}/istek').then(() => 'açıldı', () => 'hata'),
      await (async () => failed(new WebSocket('${outsideUrl.replace('http', 'ws')}/soket')))().catch(() => 'hata'),
      (await navigator.permissions.query({ name: 'geolocation' })).state,
    ];
  })()`;
  // The frame has no content policy of its own, so it's the window that refuses here.
  expect(await window.run(script, '/yardim/')).toEqual(['hata', 'hata', 'hata', 'denied']);
  // The wait gives each navigation time to begin before the next is tried.
  for (const address of [`${outsideUrl}/sayfa`, 'data:text/html,x', 'about:blank'])
    await window.run(`location.href = '${address}'; new Promise((r) => setTimeout(r, 50))`);
  // The mark is in index.html's body, so finding it shows that the page is still the same one.
  expect(await window.run('document.body.dataset.zvScreen')).toBe('ana');
  expect(reached).toEqual([]);
});

test('a new window is never opened; an address that the program knows goes to the default browser', async () => {
  // Each address is tried twice, by open and by a link with a target, so the known one is noted
  // twice and the other not at all.
  await window.run(`for (const url of ['https://www.resmigazete.gov.tr/x', 'https://baska.example/']) {
      open(url);
      const link = Object.assign(document.createElement('a'), { href: url, target: '_blank' });
      document.body.append(link);
      link.click();
    }`);
  expect(opened).toEqual(['https://www.resmigazete.gov.tr/x', 'https://www.resmigazete.gov.tr/x']);
});
