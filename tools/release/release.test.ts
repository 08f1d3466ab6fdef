/*
 * Runs the release tools on small made-up files in temporary folders, without building or packing
 * the real program. The first test passes a release record from its writer to the checks of the
 * updater, with fresh keys. The second lays out an old installation, lets unpacked versions
 * replace it and starts the result in a real Node process. The last one builds a tiny node_modules
 * and reads the licence text made from it.
 */
import { execFileSync } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { parseLatestYml, verifyDownloadedRelease } from '#main/yonetim/updates/release-check.ts';
import { makeCurrent } from './make-current.ts';
import { noticesFor, noticesText } from './notices.ts';
import { releaseRecord } from './release-record.ts';

function testFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-release-'));
  // Registered as soon as the folder exists, so it is removed even when the test fails. This must
  // be called while a test is running.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

test('the program installs what the release record describes, and the build refuses a key that it would not know', async () => {
  // Each call makes a new pair, so keys from two calls never fit together.
  const keys = () => {
    const { publicKey, privateKey } = generateKeyPairSync('ed25519');
    return {
      publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
      privateKey: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    };
  };
  const installer = join(testFolder(), 'Zevra-Kurulum-1.2.3.exe');
  // These seven ASCII letters are the size of 7 expected below.
  writeFileSync(installer, 'kurulum');
  const key = keys();
  const record = await parseLatestYml(await releaseRecord(installer, '1.2.3', key));
  expect(await verifyDownloadedRelease(record, installer, undefined, key)).toMatchObject({
    ok: true,
    fields: { version: '1.2.3', fileName: 'Zevra-Kurulum-1.2.3.exe', size: 7 },
  });
  // The private key stays but the public key comes from another pair. The signature is made
  // without trouble, and releaseRecord then rejects because its own check of the signed record
  // fails.
  await expect(releaseRecord(installer, '1.2.3', { ...key, publicKey: keys().publicKey })).rejects.toThrow(
    'doğrulanamadı',
  );
});

test('an unpacked version takes the place of the old one in one step, whatever the old one left', () => {
  const root = testFolder();
  const put = (path: string, content: string) => {
    const file = join(root, path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  };
  // A new process each time, so no module loaded earlier can hide what now lies on the disk. The
  // expected texts end in a newline because console.log adds one.
  const started = () =>
    execFileSync(process.execPath, [join(root, 'dist/main/main.js')], { encoding: 'utf8' });
  // The entry file prints nothing itself and imports a neighbour, so the output shows that both
  // files are there.
  put('dist/main/main.js', "import './eski.js';");
  put('dist/main/eski.js', "console.log('eski');");
  put('package.json', '{"type":"module"}');
  put('node_modules/a/index.js', '');
  put('notlar.txt', 'kullanıcının');
  // The main.js written here imports x.js, which is left out on purpose; the test adds it
  // separately before a version is started.
  const unpack = (name: string) => {
    put(`surumler/${name}/package.json`, '{"type":"module"}');
    put(`surumler/${name}/dist/main/main.js`, `import './x.js'; console.log('${name}');`);
    put(`surumler/${name}/Zevra.exe`, name);
    put(`surumler/${name}/Lisanslar.txt`, name);
  };
  // It can't finish without all of its files.
  unpack('2.0.0');
  expect(() => makeCurrent(root, '3.0.0')).toThrow('ENOENT');
  // The failed attempt left the old program in place and able to start.
  expect(started()).toBe('eski\n');

  put('surumler/2.0.0/dist/main/x.js', '');
  makeCurrent(root, '2.0.0');
  expect(started()).toBe('2.0.0\n');
  // The second change starts from what the first one left, not from the hand-made old layout.
  unpack('2.0.0-1');
  put('surumler/2.0.0-1/dist/main/x.js', '');
  makeCurrent(root, '2.0.0-1');
  expect(started()).toBe('2.0.0-1\n');
  // The old node_modules is gone, while the user's own notlar.txt has stayed. Sorting makes the
  // order independent of the file system; capitals come first.
  expect(readdirSync(root).sort()).toEqual([
    'Lisanslar.txt',
    'Zevra.exe',
    'dist',
    'notlar.txt',
    'resources',
    'surumler',
  ]);
  // The folder of 2.0.0 went once its successor took over.
  expect(readdirSync(join(root, 'surumler'))).toEqual(['2.0.0-1']);
});

test('each shipped package has its licence in the notices; one without any stops the build', () => {
  const packages = join(testFolder(), 'node_modules');
  // Returns the path of a module that is never written: the package has to be found from the path
  // alone.
  const shipped = (name: string, about: object, licence?: string) => {
    const folder = join(packages, name);
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'package.json'), JSON.stringify({ name, version: '1.0.0', ...about }));
    if (licence) writeFileSync(join(folder, 'LICENCE.md'), licence);
    return join(folder, 'lib', 'index.js');
  };
  // The first two licences differ only in the line break at the end, and the third package has no
  // licence file at all.
  const files = [
    shipped('a', {}, 'Ortak metin'),
    shipped('@b/c', { license: 'MIT' }, 'Ortak metin\r\n'),
    shipped('a/node_modules/d', { license: 'MIT', author: { name: 'Ayşe' } }),
  ];
  // Every file is passed twice, as a package usually ships several files; it must still be listed
  // once.
  const text = noticesText(noticesFor([...files, ...files]));
  // Packages with the same text share one entry, with their names sorted above it.
  expect(text).toContain('\n@b/c 1.0.0\na 1.0.0\n\nOrtak metin\n');
  // For MIT without a file, the standard text is filled in with the author's name. The nested
  // package is listed by its path, which tells it apart from a top-level d.
  expect(text).toMatch(
    /\na\/node_modules\/d 1\.0\.0\n\nCopyright \(c\) Ayşe\n\nPermission is hereby granted/,
  );
  expect(text.match(/Ortak metin/g)).toHaveLength(1);
  // With neither a licence file nor a licence whose text can be supplied, noticesFor throws and
  // names the package.
  expect(() => noticesFor([shipped('e', { license: 'SEE LICENSE IN FILE' })])).toThrow(
    'e 1.0.0 için lisans metni',
  );
});
