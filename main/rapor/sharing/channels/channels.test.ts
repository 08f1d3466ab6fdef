/*
 * Drives the sharing routes through a test core whose operating system is faked, then checks the
 * answer, what reached the system and what the log holds. The office helper is the common setup:
 * it signs in an owner, saves a first report and returns the tools to save more. Within one office
 * every report goes to the same path, which the overwriting test relies on. The last tests need no
 * core and call the link builders and the address check directly.
 */
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createInertShareSystem, type ShareSystem } from '../../../runtime/platform/share-system.ts';
import { testCore, testFolder } from '../../../testing/test-core.ts';
import { saveMailAccount, testMailServer } from '../../../testing/test-mail.ts';
import { buildMailto, isAllowedShareUrl, whatsappUrl } from './links.ts';

/**
 * The non-ASCII letter, the ampersand and the line break each need encoding, so a mistake there
 * shows in the expected links.
 */
const MESSAGE = { to: ['ada@ornek.com'], cc: [], subject: 'Ödeme & çek', body: 'Merhaba\nEkte.' };

async function office(system: Partial<ShareSystem> = {}) {
  // The overrides come last, so a test can replace even the platform. Without one it is linux,
  // where copying a file falls back to its path.
  const share = createInertShareSystem({ platform: 'linux', ...system });
  const core = await testCore({ platform: { share, networkEnabled: true } });
  const owner = await core.signedIn('sahip');
  const path = join(testFolder(), 'rapor.html');
  async function saveReport(code: string) {
    const { id } = await owner.call('companies.create', { code, name: code });
    // The answer to the save dialog is queued before the export that uses it up. It is the same
    // path each time, so a second report overwrites the first.
    core.shell.picks.push([path]);
    const table = { title: 'Cari', companyIds: [id], columns: [{ key: 'a', label: code }], rows: [] };
    const saved = await owner.call('rapor.exportTable', { ...table, format: 'html' });
    return saved.status === 'ok' ? saved.report.id : '';
  }
  // The history lists the newest first; reversed, it reads in the order of the attempts.
  const log = async () => (await owner.call('paylasim.gecmis', {})).shares.toReversed();
  return { core, owner, path, saveReport, log, reportId: await saveReport('ADA') };
}

test('every attempt to mail is logged, also one that fails or is partly refused', async () => {
  const { mails, createSmtpTransport } = testMailServer();
  const { owner, reportId, log } = await office({ createSmtpTransport });
  // A function, so the identical request can be made once without an account and once with one.
  const send = () =>
    owner.call('paylasim.eposta', { ...MESSAGE, reportId, channel: 'smtp', cc: ['yok@ornek.com'] });
  // With no account saved yet the call resolves with a failure status instead of rejecting, which
  // is what lets the attempt be logged.
  expect(await send()).toMatchObject({
    status: 'hata',
    message: expect.stringContaining('SMTP hesabı ayarlı'),
  });
  await saveMailAccount(owner);
  const refusal = 'E-posta 1 alıcıya gönderildi; 1 adres sunucu tarafından reddedildi.';
  // One of the two addresses is refused, yet the mail counts as sent: accepted is 1, and the
  // refusal is told in the message and kept in the log.
  expect(await send()).toEqual({ status: 'gonderildi', accepted: 1, message: refusal });
  // A single mail, since the first attempt ended before it reached the transport.
  expect(mails).toMatchObject([{ subject: MESSAGE.subject, attachments: [{ filename: 'rapor.html' }] }]);
  expect(await log()).toMatchObject([
    { result: 'hata' },
    { result: 'basarili', errorText: refusal, recipientSummary: 'ada@ornek.com, yok@ornek.com' },
  ]);
});

test('a file over which another company’s report was saved is not shared; its summary still is', async () => {
  const { core, owner, path, reportId, saveReport } = await office();
  // Written to the path of the first report, so the file there now belongs to BORA.
  const later = await saveReport('BORA');
  await expect(owner.call('paylasim.eposta', { ...MESSAGE, reportId, channel: 'smtp' })).rejects.toThrow(
    'yeniden üretip paylaşın',
  );
  // Newest first: BORA has its file. ADA counts as having none, although something does exist at
  // its path.
  expect((await owner.call('rapor.history', {})).map(({ fileExists }) => fileExists)).toEqual([true, false]);
  await owner.call('paylasim.pano', { reportId, what: 'ozet' });
  expect(await owner.call('paylasim.pano', { reportId: later, what: 'dosya' })).toMatchObject({
    clipboard: 'yol',
  });
  // The summary of ADA was copied from its record, without its file. The second entry is the path,
  // as linux gets no file on the clipboard.
  expect(core.shell.asked.copied).toEqual([expect.stringContaining('Cari\nŞirket: ADA\n'), path]);
  const colleague = await core.signedIn('yonetici', { allCompanies: true });
  const { body } = await colleague.call('paylasim.taslak', { reportId: later });
  // The owner made the report, but the draft ends with the name of the colleague who asks for it.
  expect(body.endsWith(`\n${colleague.user.displayName}`)).toBe(true);
  const stranger = await core.signedIn('finans', { allCompanies: false });
  await expect(stranger.call('paylasim.taslak', { reportId })).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('Outlook gets the file attached; where it fails to start, the mail program gets a link and the clipboard the file', async () => {
  vi.stubEnv('OFIS', 'C:\\Ofis');
  // One reply serves both programs that execFile runs. The registry parser takes the quoted value
  // and expands %OFIS%, giving C:\Ofis\OUTLOOK.EXE; the clipboard code finds its end marker
  // ZV_SON.
  const stdout = 'HKEY\r\n    (Varsayılan)    REG_EXPAND_SZ    "%OFIS%\\OUTLOOK.EXE" \r\nZV_SON\r\n';
  const system = {
    execFile: vi.fn<ShareSystem['execFile']>(async () => ({ stdout, stderr: '' })),
    launch: vi.fn<ShareSystem['launch']>(async () => {}),
    openExternal: vi.fn<ShareSystem['openExternal']>(async () => {}),
  };
  const { owner, path, reportId } = await office({ ...system, platform: 'win32', fileExists: () => true });
  const open = () => owner.call('paylasim.eposta', { ...MESSAGE, reportId, channel: 'istemci' });
  // Ö becomes %C3%96, the ampersand %26 and the line feed %0D%0A. Outlook and the mail link must
  // carry the same fields.
  const fields = 'subject=%C3%96deme%20%26%20%C3%A7ek&body=Merhaba%0D%0AEkte.';
  expect(await open()).toMatchObject({ attachment: 'outlook' });
  expect(system.launch.mock.calls).toEqual([
    ['C:\\Ofis\\OUTLOOK.EXE', ['/c', 'ipm.note', '/m', `ada@ornek.com&${fields}`, '/a', path]],
  ]);

  // Stays in force for the rest of the test, so each later attempt that gets as far as Outlook
  // falls back to the mail link.
  system.launch.mockRejectedValue(new Error('başlamadı'));
  expect(await open()).toMatchObject({ attachment: 'pano' });
  expect(system.openExternal.mock.calls).toEqual([[`mailto:ada@ornek.com?${fields}`]]);
  // The last program run was PowerShell, which must get the path through its environment and not
  // in its arguments.
  expect(system.execFile.mock.lastCall?.[1].join()).not.toContain(path);
  // Each address has 45 or 46 characters, about 2290 in all before separators. Shortening the body
  // can't make room for that, so the request must fail.
  const cc = Array.from({ length: 50 }, (_, index) => `muhasebe.sorumlusu${index}@uzun-sirket-adi.ornek.com`);
  expect(await owner.call('paylasim.eposta', { ...MESSAGE, reportId, channel: 'istemci', cc })).toMatchObject(
    { status: 'hata', message: expect.stringContaining('Alıcıları bölün') },
  );
  // Still the one call from before: the overlong link was never handed to the system.
  expect(system.openExternal).toHaveBeenCalledOnce();
  system.openExternal.mockRejectedValue(new Error('yok'));
  expect(await open()).toMatchObject({ status: 'hata' });
  // A policy can end PowerShell at once, as if all had gone well.
  system.execFile.mockResolvedValue({ stdout: '', stderr: '' });
  expect(await owner.call('paylasim.pano', { reportId, what: 'dosya' })).toMatchObject({ clipboard: 'yol' });
  vi.unstubAllEnvs();
});

test('without its application WhatsApp opens in the browser, and the log keeps the number masked', async () => {
  const openExternal = vi.fn(async () => {});
  const { owner, reportId, log } = await office({ openExternal });
  const request = { reportId, phone: '0532 123 45 67', message: 'Ekte', mode: 'uygulama' } as const;
  expect(await owner.call('paylasim.whatsapp', request)).toMatchObject({ mode: 'web', fellBackToWeb: true });
  // The leading 0 of the number gives way to the country code 90 and the spaces go, so 0532 123 45
  // 67 becomes 905321234567.
  expect(openExternal).toHaveBeenCalledExactlyOnceWith(
    'https://web.whatsapp.com/send?phone=905321234567&text=Ekte',
  );
  // An opened page doesn't prove that anything was sent, so the result is only prepared. Of the
  // number, the country code and the last four digits remain.
  expect(await log()).toMatchObject([
    { channel: 'whatsapp_web', result: 'hazirlandi', recipientSummary: '+90******4567' },
  ]);
});

test('a long body is cut between whole characters, or dropped where nothing fits', () => {
  // Each emoji is two UTF-16 units and twelve characters once encoded, about 12000 in all. A cut
  // through the middle of one would leave half a pair, which the pattern below rejects.
  const link = buildMailto({ ...MESSAGE, body: '😀'.repeat(1001) });
  expect(link.length).toBeLessThanOrEqual(1900);
  expect(new URL(link).searchParams.get('body')).toMatch(/^😀+\r\n… \(ileti kısaltıldı\)$/u);
  // Each ş takes six characters encoded, so the subject alone fills 2400 and no body fits, not
  // even a shortened one.
  expect(buildMailto({ ...MESSAGE, subject: 'ş'.repeat(400) })).not.toContain('body=');
});

// Parsing lowers the case of the host and drops port 443, so the second address passes, while 8443
// stays part of the host and fails. The others fail for another action, a user name, a longer host
// name, a space or a foreign scheme.
test.each([
  ['whatsapp://send?text=a', true],
  ['https://WEB.whatsapp.com:443/send', true],
  ['whatsapp://call?phone=1', false],
  ['https://web.whatsapp.com:8443/send', false],
  ['https://a@web.whatsapp.com/send', false],
  ['https://web.whatsapp.com.ornek.com/', false],
  ['mailto:a@ornek.com?subject=a b', false],
  ['file:///c:/program.exe', false],
])('%s may be opened: %s', (url, allowed) => {
  expect(isAllowedShareUrl(url)).toBe(allowed);
});

test('a long WhatsApp message is shortened to what Windows hands on', () => {
  // Seven characters become 39 when encoded, so 140 repeats would need 5460.
  const url = whatsappUrl('web', null, 'şüğıöç '.repeat(140));
  expect(url.length).toBeLessThanOrEqual(2000);
  expect(decodeURIComponent(url)).toContain('ileti kısaltıldı');
});
