/*
 * Tests the share settings, the SMTP test and the share history through the real operations, on a
 * core with a fake mail server, and the SMTP rules and error texts by direct calls. The office
 * helper builds that core and hands out a save function. Saves in a test depend on their order,
 * because each must name the version that the one before it produced.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { newId } from '../../db/ids.ts';
import { insertRows } from '../../db/record-table.ts';
import { shareLog } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { createInertShareSystem } from '../../runtime/platform/share-system.ts';
import type { SmtpConfig, SmtpMail } from '../../runtime/platform/smtp-transport.ts';
import { openKeyProtector, TEST_TIME, testCore } from '../../testing/test-core.ts';
import { assertSmtpEndpointAllowed, smtpErrorDetails, smtpErrorMessage } from './smtp.ts';

type Change = OperationInput<'paylasim.ayarlarKaydet'>;

/**
 * The port is null in both accounts, so tests that set none also try the default port.
 */
const NO_ACCOUNT: Change['smtp'] = { port: null, security: 'starttls' };
const ACCOUNT: Change['smtp'] = {
  ...NO_ACCOUNT,
  host: 'posta.ada.com.tr',
  fromAddress: 'muhasebe@ada.com.tr',
  username: 'muhasebe',
};

/** An office whose mail server answers as the test says. */
async function office({ keychain = true, network = true } = {}) {
  // Tests read connections and mails to see what reached the server, and set refusal to make the
  // next login fail.
  const server = { connections: [] as SmtpConfig[], mails: [] as SmtpMail[], refusal: null as Error | null };
  // Only the availability is replaced; sealing and opening work as in the open protector.
  const protector = { ...openKeyProtector, available: () => keychain };
  const share = createInertShareSystem({
    async createSmtpTransport(config) {
      server.connections.push(config);
      return {
        async verify() {
          // Looked up at each call, so a test can set the refusal after the office is built.
          if (server.refusal) throw server.refusal;
        },
        async send(mail) {
          server.mails.push(mail);
          return { accepted: mail.to.length, rejected: [] };
        },
        close() {},
      };
    },
  });
  const core = await testCore({ platform: { keyProtector: protector, share, networkEnabled: network } });
  const owner = await core.signedIn('sahip');
  // The channel is 'smtp' unless a test says otherwise, which by itself calls for a complete
  // account.
  const save = (
    version: number | null,
    smtp: Change['smtp'],
    emailChannel: Change['emailChannel'] = 'smtp',
  ) => owner.call('paylasim.ayarlarKaydet', { version, emailChannel, whatsappMode: 'sor', smtp });
  return { core, owner, server, save };
}

/**
 * Matches a validation error by the path of its field, so a change of wording doesn't break the
 * tests.
 */
const refusedAt = (path: string) => ({
  code: 'DOGRULAMA',
  details: { issues: [expect.objectContaining({ path })] },
});

test('an account is saved whole or not at all, and only over the version that was read', async () => {
  const { owner, save } = await office();
  // Here the chosen channel alone demands a host; in the next case the channel is null and the
  // user name alone does.
  await expect(save(null, NO_ACCOUNT)).rejects.toMatchObject(refusedAt('smtp.host'));
  await expect(save(null, { ...NO_ACCOUNT, username: 'ada' }, null)).rejects.toMatchObject(
    refusedAt('smtp.host'),
  );
  await expect(save(null, { ...ACCOUNT, fromAddress: '' })).rejects.toMatchObject(
    refusedAt('smtp.fromAddress'),
  );
  // The port has its own field, so a host that carries one is refused.
  await expect(save(null, { ...ACCOUNT, host: 'ada.com.tr:25' })).rejects.toMatchObject(
    refusedAt('smtp.host'),
  );
  await expect(save(null, { ...ACCOUNT, password: 'a', clearPassword: true })).rejects.toMatchObject(
    refusedAt('smtp.password'),
  );
  // The refused saves above must have left nothing behind: no version yet, and defaults
  // everywhere.
  expect(await owner.call('paylasim.ayarlar', {})).toMatchObject({
    version: null,
    emailChannel: null,
    whatsappMode: 'sor',
    smtp: { configured: false, security: 'starttls' },
  });
  // No port was given, so 465 comes from the 'ssl' mode.
  expect(await save(null, { ...ACCOUNT, security: 'ssl' })).toMatchObject({
    version: 1,
    smtp: { configured: true, port: 465 },
  });
  // The row is at version 1 by now, so a save that still claims there is none must fail.
  await expect(save(null, ACCOUNT)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
});

test('the password stays sealed, out of history and trail, until its server changes', async () => {
  const { core, save } = await office();
  const { db } = core.database;
  await save(null, { ...ACCOUNT, password: 'cok-gizli' });
  // The host is the same and no password is sent, so the stored one stays.
  expect(await save(1, { ...ACCOUNT, fromName: 'Ada' })).toMatchObject({ smtp: { passwordSet: true } });
  const written = [
    ...listRecordHistory(db, 'settings', 'paylasim'),
    ...core.database.sqlite.prepare('SELECT * FROM audit_log').all(),
  ];
  // Without this, an empty list would pass the search for the password below.
  expect(written.length).toBeGreaterThan(3);
  expect(JSON.stringify(written)).not.toContain('cok-gizli');
  const elsewhere = { ...ACCOUNT, host: 'posta.baska.com.tr' };
  // The new host came without a password, and the one typed for the old host must not follow it.
  expect(await save(2, elsewhere)).toMatchObject({ smtp: { passwordSet: false } });
  expect(await save(3, { ...ACCOUNT, password: 'cok-gizli' })).toMatchObject({ smtp: { passwordSet: true } });
  // Removing the host counts as a change of host too: the password goes, and so does the time at
  // which the server was defined. The 'istemci' channel allows a save without an account.
  expect(await save(4, NO_ACCOUNT, 'istemci')).toMatchObject({
    smtp: { passwordSet: false, definedAt: null },
  });

  // A second office without a keychain, where a password can't be sealed.
  const closed = await office({ keychain: false });
  await expect(closed.save(null, { ...ACCOUNT, password: 'a' })).rejects.toMatchObject({
    message: expect.stringContaining('anahtar deposu kullanılamıyor'),
  });
  // The settings are written before the password is stored, so a null version proves that the
  // failure undid that write as well.
  expect(await closed.owner.call('paylasim.ayarlar', {})).toMatchObject({ version: null });
});

test('a test mail goes to its own sender; its result counts until the server changes', async () => {
  const { owner, server, save } = await office();
  // No account is saved yet, which is an error and not a failed test result.
  await expect(owner.call('paylasim.smtpTest', {})).rejects.toMatchObject({ code: 'DOGRULAMA' });
  await save(null, { ...ACCOUNT, password: 'gizli' });
  expect(await owner.call('paylasim.smtpTest', {})).toMatchObject({ ok: true, port: 587 });
  // The password was sealed on saving, so finding it here shows that it was opened again for the
  // connection.
  expect(server.connections[0]).toMatchObject({
    host: ACCOUNT.host,
    username: 'muhasebe',
    password: 'gizli',
  });
  expect(server.mails).toMatchObject([{ to: [ACCOUNT.fromAddress], from: { address: ACCOUNT.fromAddress } }]);

  // The code and reply are plain fields on the error, where smtpErrorDetails looks for them.
  server.refusal = Object.assign(new Error('535 wrong'), { code: 'EAUTH', responseCode: 535 });
  const failed = { ok: false, message: expect.stringContaining('Kimlik doğrulama başarısız') };
  expect(await owner.call('paylasim.smtpTest', {})).toMatchObject(failed);
  // A new sender name leaves host and port alone, so the failed result is still shown. The new
  // port in the save after it clears the result.
  expect(await save(1, { ...ACCOUNT, fromName: 'Ada' })).toMatchObject({ smtp: { lastTest: failed } });
  expect(await save(2, { ...ACCOUNT, port: 2525 })).toMatchObject({ smtp: { lastTest: null } });

  const offline = await office({ network: false });
  await offline.save(null, ACCOUNT);
  expect(await offline.owner.call('paylasim.smtpTest', {})).toMatchObject({ ok: false });
  // An empty list means that the closed network was noticed before a transport was made, not after
  // a failed attempt.
  expect(offline.server.connections).toEqual([]);
});

test('mail reaches the saved server only', () => {
  // The capital letter and the final dot are deliberate: the first case asks for the same host
  // without them and must be let through.
  const saved = { host: 'Posta.ada.com.tr.', port: 587 };
  const refusal = (requested: typeof saved, known: Parameters<typeof assertSmtpEndpointAllowed>[1]) => () =>
    assertSmtpEndpointAllowed(requested, known);
  expect(refusal({ host: 'posta.ada.com.tr', port: 587 }, saved)).not.toThrow();
  // The host matches and only the port differs, which is enough for a refusal.
  expect(refusal({ ...saved, port: 25 }, saved)).toThrow('istenen sunucu kayıtlı olanla aynı değil');
  expect(refusal(saved, { host: null, port: 25 })).toThrow('SMTP sunucusu tanımlı olmadığı için');
  // The requested host differs here as well, but the validity of the saved one is checked first
  // and decides the message.
  expect(refusal(saved, { host: 'a b', port: 587 })).toThrow('geçersiz olduğu için');
});

// The second row has a code that the table doesn't list, so the reply 552 must decide. The last
// has neither code nor reply and gets the general sentence.
test.each([
  [{ responseCode: 550, code: 'EENVELOPE' }, 'alıcı adresini reddetti'],
  [{ responseCode: 552, code: 'EMESSAGE' }, 'Ek boyutu'],
  [{ code: 'EDNS' }, 'adı bulunamadı'],
  [{}, 'beklenmeyen bir yanıt'],
])('a failure %o is told in words', (fields, words) => {
  expect(smtpErrorMessage(Object.assign(new Error('x'), fields))).toContain(words);
});

test('of a refused login only the command is logged', () => {
  // What follows the first word can carry the login, so the log may keep 'AUTH' and nothing after
  // it.
  const error = Object.assign(new Error('x'), { command: 'AUTH PLAIN AGFkYQBnaXpsaQ==' });
  expect(smtpErrorDetails(error)).toEqual({ code: null, responseCode: null, command: 'AUTH' });
});

test('the history shows a user the shares of his companies and his own', async () => {
  const { core, owner } = await office();
  // The clerk has no company at all, so a row can be visible to this user only through its user
  // id.
  const clerk = await core.signedIn('personel', { allCompanies: false, companyIds: [] });
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const row = { channel: 'pano', result: 'basarili', createdAt: TEST_TIME } as const;
  // Written straight to the table: one row has a company and no user, the other a user and no
  // company.
  insertRows(core.database.db, shareLog, [
    { ...row, id: newId(), companyId, fileName: 'ada.pdf' },
    { ...row, id: newId(), userId: clerk.user.id, fileName: 'benim.pdf' },
  ]);
  // Sorted, so the test doesn't depend on the order of rows with the same time.
  const files = async (user: typeof owner) =>
    (await user.call('paylasim.gecmis', {})).shares.map(({ fileName }) => fileName).toSorted();
  expect(await files(owner)).toEqual(['ada.pdf', 'benim.pdf']);
  expect(await files(clerk)).toEqual(['benim.pdf']);
});
