/*
 * Checks how the booklet is found and served, using a fresh temporary folder for each test. The
 * policy is compared with hashes computed here from the script text, and the served paths include
 * some that must not reach a file.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HELP_HTML_FILE, resolveHelpDir } from './booklet-folder.ts';
import { helpContentSecurityPolicy, respondHelp } from './booklet-route.ts';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zv-kitapcik-'));
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

/**
 * Builds the expected source by itself, so that a mistake in the route's own hashing would show.
 */
const hash = (text: string) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`;

test('the booklet may run only its own inline scripts and styles', () => {
  // The scripts with `a()` and `c()` count, the latter with its CRLF read as LF. The script with
  // `src` and the style with `media` carry attributes, so they get no hash and the styles end up
  // as 'none'.
  const policy = helpContentSecurityPolicy(
    '<script>a()</script><script src="x.js">b()</script><script>c()\r\nd()</script><style media="print">p{}</style>',
  );
  expect(policy).toContain(`script-src ${hash('a()')} ${hash('c()\nd()')}; style-src 'none'`);
});

test('only the listed files are served, the booklet always fresh and under its policy', async () => {
  writeFileSync(join(folder, HELP_HTML_FILE), '<script>a()</script>ğ');
  writeFileSync(join(folder, 'gizli.txt'), 'x');
  const ask = (path: string, from: string | undefined = folder) => respondHelp(path, from);

  expect(await ask('/index.html')).toBeUndefined();
  // The name after the prefix must equal a listed one, so an unlisted file, a step upwards and a
  // subfolder all get the same 404.
  for (const path of ['/yardim/gizli.txt', '/yardim/../gizli.txt', `/yardim/a/${HELP_HTML_FILE}`])
    expect(await ask(path)).toMatchObject({ status: 404, body: 'Kitapçık dosyası bulunamadı.' });
  // Calls `respondHelp` directly, because passing undefined to `ask` would bring back its default
  // folder.
  expect(await respondHelp(`/yardim/${HELP_HTML_FILE}`, undefined)).toMatchObject({
    status: 404,
    body: 'Kullanım kitapçığı bu kurulumda bulunamadı. Programı yeniden kurun.',
  });
  // The length is in bytes: 20 for the script element and 2 for "ğ" in UTF-8 make 22, though the
  // text has 21 characters.
  expect(await ask(`/yardim/${HELP_HTML_FILE}`)).toMatchObject({
    status: 200,
    headers: {
      'Content-Length': '22',
      'Cache-Control': 'no-store',
      'Content-Security-Policy': expect.stringContaining(hash('a()')),
    },
  });
});

test('a folder without the booklet is passed over', () => {
  writeFileSync(join(folder, HELP_HTML_FILE), '');
  vi.stubEnv('ZV_HELP_DIR', folder);
  // The explicit folder exists but has no booklet in it, so the search goes on to the variable. An
  // empty HTML file is enough to be found.
  expect(resolveHelpDir(tmpdir())).toBe(folder);
});
