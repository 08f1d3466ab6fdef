/*
 * Tests the tool installation from the router call down to the file on disk, with prepared answers
 * in place of the network. toolCore builds a signed-in core whose fetch hands out the given
 * answers in turn and then the right file. The cases cover a successful install, the ways a
 * download can be refused, the conditions checked before a request, and a silent server. The last
 * test runs the signature check and the installer against a fake runner.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { InstallableTool } from '#shared/contracts/kaynak/araclar.ts';
import type { Runner } from '#workers/sql/programs.ts';
import { zipBytes } from '../../testing/gms-backup.ts';
import { testCore } from '../../testing/test-core.ts';
import { setKaynakTestHooks } from '../runtime.ts';
import { downloadVerified } from './download.ts';
import { TOOL_DOWNLOADS } from './releases.ts';
import { installLocalDbMsi, verifyAuthenticode } from './windows-installer.ts';

/**
 * The folder and the capitals make sure that the program is found at any depth and in any case.
 */
const FILE = zipBytes({ 'bin/SQLCMD.exe': 'program' });
/**
 * Taken from the bytes themselves, so the default answer passes the size and digest checks.
 */
const RELEASE = {
  url: 'https://download.microsoft.com/a/paket',
  bytes: FILE.length,
  sha256: createHash('sha256').update(FILE).digest('hex'),
};
const downloads = {
  sqlcmd: { ...TOOL_DOWNLOADS.sqlcmd, ...RELEASE },
  localdb: { ...TOOL_DOWNLOADS.localdb, ...RELEASE },
};
/**
 * A new Response each time, since a body can be read only once.
 */
const body = (bytes: Uint8Array = FILE) => new Response(new Uint8Array(bytes));
/**
 * A relative target by default, so following it also tests that it is resolved against the current
 * address.
 */
const redirect = (Location = '../b') => new Response(null, { status: 302, headers: { Location } });

async function toolCore(answers: Response[], networkEnabled = true) {
  // Once the answers are used up the right file is served, so an empty list means a good download.
  const fetchImpl = vi.fn(async () => answers.shift() ?? body());
  const core = await testCore({ platform: { networkEnabled, fetchImpl } });
  const owner = await core.signedIn('sahip');
  setKaynakTestHooks(core.router, { installDeps: { downloads } });
  const folder = join(core.paths.dataDir, 'Araclar', 'indirilen');
  return {
    core,
    owner,
    fetchImpl,
    // A folder that was never made counts as empty.
    downloaded: () => (existsSync(folder) ? readdirSync(folder) : []),
    install: (tool: InstallableTool, lisansKabul = true, user = owner) =>
      user.call('kaynak.aracKur', { tool, lisansKabul, confirm: 'KUR', jobId: 'is-kur-0001' }),
  };
}

// Three redirects and the file make four requests, the most that openBody sends. Consent is false
// here because sqlcmd does not need it.
test('the command-line tool is found once it has come through three redirects', async () => {
  const { owner, install } = await toolCore([redirect(), redirect(), redirect()]);
  expect(await install('sqlcmd', false)).toMatchObject({ ok: true, sha256: RELEASE.sha256 });
  expect((await owner.call('kaynak.araclar', {})).sqlcmd).toMatchObject({ found: true, origin: 'indirilen' });
});

// The answers are chosen to reach one check each. One extra byte stays below the cap and fails the
// exact size, a doubled file breaks the cap, and zeros of the right length fail only the digest.
// The last row downloads correctly, which leaves the signature to fail.
test.each([
  ['(HTTP -)', [redirect(), redirect(), redirect(), redirect()]],
  ['(HTTP 404)', [new Response('', { status: 404 })]],
  ['izin listesinde değil: https://baska.example/x', [redirect('https://baska.example/x')]],
  ['boyutu beklenenden farklı', [body(Buffer.concat([FILE, Buffer.of(0)]))]],
  ['beklenenden büyük', [body(Buffer.concat([FILE, FILE]))]],
  ['eşleşmedi', [body(Buffer.alloc(FILE.length))]],
  ['imzası doğrulanamadı', []],
])('a download that ends in "%s" is deleted and never run', async (message, answers) => {
  const { core, install, downloaded } = await toolCore(answers);
  // Replaces the real installer so that its calls can be counted.
  const installer = vi.fn();
  setKaynakTestHooks(core.router, { installDeps: { downloads, installLocalDbMsi: installer } });
  expect(await install('localdb')).toMatchObject({
    ok: false,
    sayfaOner: true,
    message: expect.stringContaining(message),
  });
  // Both in one comparison: no file left in the folder and no call to the installer.
  expect([downloaded(), installer.mock.calls]).toEqual([[], []]);
});

test('nothing is requested without the role, the consent, the network or a pinned release', async () => {
  const { core, install, fetchImpl } = await toolCore([]);
  const clerk = await core.signedIn('finans');
  await expect(install('localdb', false)).rejects.toThrow('lisans koşullarını');
  // Consent is given here, so only the role can be the reason.
  await expect(install('sqlcmd', true, clerk)).rejects.toThrow('yalnız sahip ve yönetici');
  await expect((await toolCore([], false)).install('sqlcmd')).rejects.toThrow(
    'Dış bağlantı bu oturumda kapalı',
  );
  // A release without a digest does not count as pinned.
  setKaynakTestHooks(core.router, {
    installDeps: { downloads: { ...downloads, sqlcmd: { ...downloads.sqlcmd, sha256: '' } } },
  });
  // Unlike the refusals above this one does not reject: performToolInstall turns it into a result.
  expect(await install('sqlcmd')).toMatchObject({
    ok: false,
    message: expect.stringContaining('elle izleyin'),
  });
  expect(fetchImpl).not.toHaveBeenCalled();
});

test('a server that falls silent is given up', async () => {
  const { core } = await toolCore([]);
  // A stream without a source neither delivers nor closes, so only the idle timer can end the
  // read.
  const options = { fetchImpl: async () => new Response(new ReadableStream()), idleTimeoutMs: 1 };
  const target = join(core.shell.documentsDir, 'paket');
  await expect(downloadVerified(downloads.sqlcmd, target, options)).rejects.toMatchObject({
    kind: 'zamanasimi',
  });
  // The file had already been opened for writing, so this shows that it was removed again.
  expect(existsSync(target)).toBe(false);
});

test('only Microsoft’s valid signature is trusted, and the installer’s exit code is understood', async () => {
  const answering = (stdout: string, code = 0) => vi.fn<Runner>(async () => ({ code, stdout, stderr: '' }));
  const microsoft = 'CN=Microsoft Corporation, O=Microsoft Corporation, L=Redmond, S=Washington, C=US';
  // The third subject carries Microsoft's full name inside another holder's OU, so a plain text
  // search would wrongly accept it.
  const outputs = [`Valid|${microsoft}`, `HashMismatch|${microsoft}`, `Valid|CN=Başkası, OU=${microsoft}`];
  const signatures = await Promise.all(
    outputs.map((output) => verifyAuthenticode('a', answering(output), 'win32')),
  );
  expect(signatures.map(({ ok }) => ok)).toEqual([true, false, false]);

  // 3010 must count as success, for the call below is awaited without expecting an error.
  const run = answering('', 3010);
  await installLocalDbMsi('C:\\Ali Veli\\a.msi', run);
  // The path with its space must not appear as plain text in what the runner is given.
  expect(run.mock.calls[0]?.[1].join()).not.toContain('Ali Veli');
  // The codes must stay apart: 1223 is a refused elevation, 1618 another installation under way,
  // and others are named in the message.
  await expect(installLocalDbMsi('a', answering('', 1223))).rejects.toMatchObject({ kind: 'uac' });
  await expect(installLocalDbMsi('a', answering('', 1618))).rejects.toThrow('başka bir kurulum');
  await expect(installLocalDbMsi('a', answering('', 1603))).rejects.toThrow('çıkış kodu 1603');
});
