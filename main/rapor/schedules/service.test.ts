/*
 * Runs scheduled reports end to end on a test core whose clock can be moved and whose mail server
 * keeps what it is sent. Each test sets up an office of its own, saves schedules through the same
 * operations that users call, and lets the job pass on a chosen day. What counts is then read from
 * the job's message, the schedule list, the output folder or the mails. Accounts, companies and
 * rights are partly changed by plain SQL between saving and running, because many rules concern
 * what has changed since a schedule was saved.
 */
import { mkdirSync, readdirSync, readFileSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MODULE_IDS } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { replaceUserModuleOverrides } from '../../db/stores/users/user-access.ts';
import { createInertShareSystem } from '../../runtime/platform/share-system.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { saveMailAccount, testMailServer } from '../../testing/test-mail.ts';
import { testDocument, testReport } from '../../testing/test-reports.ts';
import { offerReports } from '../definitions/registry.ts';
import { SCHEDULED_REPORT_JOB_ID } from './job.ts';

offerReports(
  testReport({
    code: 'zamanli-deneme',
    params: [COMPANY_PARAM, { key: 'gun', label: 'Gün', type: 'tarih' }],
    // The subtitle carries the company's id and the resolved day, so a file's text shows whose
    // data it holds and for which day it was made.
    build: ({ sirket, gun }) => ({ ...testDocument(), title: 'Durum', subtitle: `${sirket} ${gun}` }),
  }),
);

/**
 * No mail account is saved here. A test that expects its mails to go out calls saveMailAccount
 * first; without it a schedule with recipients ends as 'kismen'. A mail server of the test's own
 * can be passed in to watch the sending.
 */
async function office(mailServer = testMailServer()) {
  const { mails, createSmtpTransport } = mailServer;
  const core = await testCore({
    platform: { share: createInertShareSystem({ createSmtpTransport }), networkEnabled: true },
  });
  const owner = await core.signedIn('sahip');
  const company = async (code: string) => (await owner.call('companies.create', { code, name: code })).id;
  const [ada, bora] = [await company('ADA'), await company('BORA')];
  const outputFolder = testFolder();
  // `fields` is spread last and so replaces any default; with an id and a version in it the call
  // changes that schedule instead of adding one. By default the report is due daily at 07:00, an
  // hour before the time passOn sets.
  const schedule = (sirket: string, fields: Partial<OperationInput<'rapor.scheduleSave'>> = {}, by = owner) =>
    by.call('rapor.scheduleSave', {
      name: sirket === ada ? 'Ada' : 'Bora',
      reportCode: 'zamanli-deneme',
      format: 'html',
      schedule: 'gunluk',
      dayOf: 1,
      timeOfDay: '07:00',
      params: { sirket, gun: '@bugun' },
      outputFolder,
      emailTo: [],
      ...fields,
    });
  const passOn = (day: string) => {
    // The string has no offset and is read as local time, so the 0800 in the file names holds in
    // whatever zone the tests run.
    core.setNow(new Date(`${day}T08:00`).toISOString());
    return core.yonetim.scheduler.runNow(SCHEDULED_REPORT_JOB_ID);
  };
  const list = async () => (await core.signedIn('sahip')).call('rapor.scheduleList', {});
  return { core, owner, ada, bora, outputFolder, mails, schedule, passOn, list };
}

// The first two schedules share company, title and minute, so their files would have the same
// name, and the later one gets ' (2)'. The second pass at the same instant finds nothing due,
// because the first has marked all three runs.
test('missed days make one run; reports of one minute share a folder, and each recipient gets his own file', async () => {
  const { owner, ada, bora, outputFolder, mails, schedule, passOn } = await office();
  await saveMailAccount(owner);
  await schedule(ada, { emailTo: ['ada@ornek.com'] });
  await schedule(ada, { emailTo: ['ortak@ornek.com'] });
  await schedule(bora, { emailTo: ['bora@ornek.com'] });
  expect(await passOn('2026-01-19')).toMatchObject({ message: '3 rapor üretildi, 0 rapor hata verdi.' });
  expect(await passOn('2026-01-19')).toMatchObject({ message: 'Çalışacak zamanlanmış rapor yok.' });

  const names = [
    'ADA Durum_2026-01-19_0800',
    'ADA Durum_2026-01-19_0800 (2)',
    'BORA Durum_2026-01-19_0800',
  ].map((name) => `${name}.html`);
  // Both sides are sorted, as only the set of names matters here and not the order in which the
  // folder lists them.
  expect(readdirSync(outputFolder).sort()).toEqual(names.toSorted());
  const files = names.map((name) => readFileSync(join(outputFolder, name)));
  expect(files.map(String)).toEqual(
    [ada, ada, bora].map((id) => expect.stringContaining(`${id} 2026-01-19`)),
  );
  // The attachment is compared with the content read back from disk: what is mailed must be what
  // was saved.
  expect(mails.map(({ to, attachments }) => [to, attachments[0]?.content])).toEqual([
    [['ada@ornek.com'], files[0]],
    [['ortak@ornek.com'], files[1]],
    [['bora@ornek.com'], files[2]],
  ]);
});

// The mail fails because no mail account was saved for this office.
test('a failed mail keeps the file, a closed creator fails only his own run, and neither is tried again that day', async () => {
  const { core, ada, bora, outputFolder, schedule, passOn, list } = await office();
  const clerk = await core.signedIn('finans', { allCompanies: true });
  await schedule(ada, {}, clerk);
  await schedule(bora, { emailTo: ['bora@ornek.com'] });
  // The account is closed only after the clerk has saved his schedule, so the run meets a creator
  // who was in order when the schedule was made.
  core.database.sqlite.prepare("UPDATE users SET status = 'kapali' WHERE id = ?").run(clerk.user.id);
  expect(await passOn('2026-01-16')).toMatchObject({
    status: 'kismen',
    message: expect.stringContaining(
      '1 rapor üretildi; 1 raporun e-postası gönderilemedi, 1 rapor hata verdi.',
    ),
  });
  // The pass takes place on 16 January at 08:00, so the next occurrence is 07:00 on the 17th. A
  // failed run and a partial one both wait for it, just as a successful one would.
  const nextRunAt = new Date('2026-01-17T07:00').toISOString();
  // Version 1 after the run shows that marking a result doesn't raise the version, so a change
  // based on the version read earlier still fits.
  expect(await list()).toMatchObject([
    { lastResult: 'hata', lastMessage: expect.stringContaining('kapatıldığı için'), nextRunAt, version: 1 },
    {
      lastResult: 'kismen',
      lastMessage: expect.stringContaining('e-posta gönderilemedi: SMTP hesabı'),
      nextRunAt,
    },
  ]);
  // The one file is Bora's, which outlives its failed mail; the clerk's run ended before anything
  // was written.
  expect(readdirSync(outputFolder)).toHaveLength(1);
});

test('a missing folder is no success, and a creator without the reports module gets none', async () => {
  const { core, ada, bora, outputFolder, schedule, passOn, list } = await office();
  const clerk = await core.signedIn('finans', { allCompanies: true });
  await schedule(ada, {}, clerk);
  const moved = join(outputFolder, 'tasinmis');
  mkdirSync(moved);
  await schedule(bora, { outputFolder: moved });
  // The folder is there while the schedule is saved and gone when it runs.
  rmdirSync(moved);
  const { sqlite } = core.database;
  const withdraw = "UPDATE user_module_access SET enabled = 0 WHERE user_id = ? AND module_id = 'rapor'";
  // Exactly one changed row is expected, as an update that matched nothing would leave the module
  // open and the failure below without its cause.
  expect(sqlite.prepare(withdraw).run(clerk.user.id).changes).toBe(1);
  expect(await passOn('2026-01-16')).toMatchObject({ message: '0 rapor üretildi, 2 rapor hata verdi.' });
  expect(await list()).toMatchObject([
    { lastMessage: expect.stringContaining('Raporlar modülü açık olmadığından') },
    { lastMessage: expect.stringContaining('Çıktı klasörü bulunamadı') },
  ]);
  // With the module open again, scheduleOwner gets as far as its last check, the export right, and
  // the message changes accordingly.
  sqlite.prepare('UPDATE user_module_access SET enabled = 1 WHERE user_id = ?').run(clerk.user.id);
  sqlite
    .prepare("DELETE FROM user_permissions WHERE user_id = ? AND permission = 'export'")
    .run(clerk.user.id);
  // It takes a new day, because the failed run of the 16th isn't tried again before the next
  // 07:00.
  await passOn('2026-01-17');
  expect((await list())[0]?.lastMessage).toContain('yetkisi kalmadığı için');
  // An empty listing covers both schedules: the missing folder wasn't made anew, and the clerk's
  // report left no file in either pass.
  expect(readdirSync(outputFolder)).toEqual([]);
});

test('a schedule is changed only by who may read its data', async () => {
  const { core, ada, schedule } = await office();
  const report = { reportCode: 'musteri.dosya', params: { sirket: ada } };
  const { id, version } = await schedule(ada, report);
  const { user } = await core.signedIn('finans', { allCompanies: true, permissions: PERMISSIONS });
  // His role brings the module; the customers' data takes a switch of his own.
  replaceUserModuleOverrides(core.database.db, user.id, []);
  // This session is opened after the overrides were cleared, so it carries only what is left to
  // him then.
  const manager = await core.signedIn('finans');
  const mine = { ...report, id, version, emailTo: ['ben@ornek.com'] };
  await expect(schedule(ada, mine, manager)).rejects.toThrow('verisi kullanıcınıza açık değil');
});

test('a run is no success before its mail is gone', async () => {
  const server = testMailServer();
  const results: unknown[] = [];
  // `list` is declared further down by office(). That works because the function only runs when a
  // mail is sent, and by then it is set.
  const createSmtpTransport = async () => ({
    ...(await server.createSmtpTransport()),
    async send() {
      // This reads the list between the saved file and the finished mail. commitScheduledRun has
      // already stored 'kismen' by then, and mailReport turns it into 'basarili' only after send()
      // has returned. Hence the two results in that order.
      results.push(...(await list()).map(({ lastResult }) => lastResult));
      return { accepted: 1, rejected: [] };
    },
  });
  const { owner, ada, schedule, passOn, list } = await office({ ...server, createSmtpTransport });
  await saveMailAccount(owner);
  await schedule(ada, { emailTo: ['ada@ornek.com'] });
  await passOn('2026-01-16');
  results.push(...(await list()).map(({ lastResult }) => lastResult));
  expect(results).toEqual(['kismen', 'basarili']);
});

// The first run is noted for January 2027. Back in 2026, comparing only with that last run would
// hold the schedule for a year, yet both days must bring a report.
test('a run noted while the clock was a year ahead keeps no schedule waiting', async () => {
  const { ada, schedule, passOn } = await office();
  await schedule(ada);
  await passOn('2027-01-16');
  const one = { message: '1 rapor üretildi, 0 rapor hata verdi.' };
  expect(await passOn('2026-01-16')).toMatchObject(one);
  expect(await passOn('2026-01-17')).toMatchObject(one);
});

// Due on the 1st of the month, the report of 1 February comes with the pass on the 2nd. Back on 20
// January the latest occurrence is that of 1 January, and on 3 February it is the one already
// sent, so neither pass brings anything.
test('a clock that is set back for a while sends no report a second time', async () => {
  const { ada, schedule, passOn } = await office();
  await schedule(ada, { schedule: 'aylik' });
  const none = { message: 'Çalışacak zamanlanmış rapor yok.' };
  expect(await passOn('2026-02-02')).toMatchObject({ message: '1 rapor üretildi, 0 rapor hata verdi.' });
  expect(await passOn('2026-01-20')).toMatchObject(none);
  expect(await passOn('2026-02-03')).toMatchObject(none);
});

test('a schedule that is moved or taken up again waits for its next time; another recipient changes nothing', async () => {
  const { owner, ada, schedule, passOn } = await office();
  const { id } = await schedule(ada);
  const none = { message: 'Çalışacak zamanlanmış rapor yok.' };
  const one = { message: '1 rapor üretildi, 0 rapor hata verdi.' };
  expect(await passOn('2026-01-16')).toMatchObject(one);
  // The new time of 07:30 has already passed when the change is saved at 08:00. It must not count
  // as missed, so the next run belongs to the following day.
  await schedule(ada, { id, version: 1, timeOfDay: '07:30' });
  expect(await passOn('2026-01-16')).toMatchObject(none);

  // The versions passed below count the users' changes alone: the new time made 2, pausing makes 3
  // and taking up again makes 4. The passes in between add nothing.
  const move = (version: number, status: 'kapali' | 'aktif') =>
    owner.call('rapor.scheduleStatus', { id, version, status, reason: 'Müşteri istedi' });
  await move(2, 'kapali');
  // This pass moves the clock on by a month while the schedule is paused. Taken up at 08:00 on 20
  // February, it makes up neither for those weeks nor for 07:30 of the same day, and runs again on
  // the 21st.
  await passOn('2026-02-20');
  await move(3, 'aktif');
  expect(await passOn('2026-02-20')).toMatchObject(none);

  expect(await passOn('2026-02-21')).toMatchObject(one);
  await passOn('2026-02-21');
  // A new name leaves the times alone, so the report of the 22nd comes as usual.
  await schedule(ada, { id, version: 4, timeOfDay: '07:30', name: 'Yeni ad' });
  expect(await passOn('2026-02-22')).toMatchObject(one);
});

test('a paused schedule runs by hand only, an archived one not at all', async () => {
  const { owner, ada, mails, schedule, passOn } = await office();
  await saveMailAccount(owner);
  const { id } = await schedule(ada, { emailTo: ['ada@ornek.com'] });
  const reason = 'Müşteri istemiyor';
  await owner.call('rapor.scheduleStatus', { id, version: 1, status: 'kapali', reason });
  // Nothing is due, but the pass sets the clock to 08:00, which the file name of the run by hand
  // then shows.
  expect(await passOn('2026-01-16')).toMatchObject({ message: 'Çalışacak zamanlanmış rapor yok.' });
  // Running by hand goes through the mail step too and notes its result, while nextRunAt stays
  // null because the schedule is still paused.
  expect((await owner.call('rapor.scheduleRun', { id })).schedule).toMatchObject({
    lastMessage: 'ADA Durum_2026-01-16_0800.html · E-posta 1 alıcıya gönderildi.',
    nextRunAt: null,
  });
  expect(mails).toHaveLength(1);
  // Version 2 comes from the pause alone; the run by hand hasn't raised it.
  await owner.call('rapor.scheduleStatus', { id, version: 2, status: 'arsiv', reason });
  await expect(owner.call('rapor.scheduleRun', { id })).rejects.toThrow('Arşivdeki');
});

test('nobody gets a closed company through the schedule of somebody who sees it', async () => {
  const { core, ada, bora, schedule } = await office();
  const { id, version } = await schedule(ada);
  const clerk = await core.signedIn('finans', { allCompanies: true });
  // The clerk sees all companies and is refused all the same, because the schedule isn't his. The
  // manager below may change it, but only within the companies open to him.
  await expect(schedule(ada, { id, version }, clerk)).rejects.toThrow('yalnız oluşturan kullanıcı');
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [ada] });
  await expect(schedule(bora, { id, version }, manager)).rejects.toThrow('erişim yetkiniz yok');
  // This report has no company parameter and covers all companies, so access to Ada alone isn't
  // enough to schedule it.
  const everything = { id, version, reportCode: 'sirketler-ve-donemler', params: {} };
  await expect(schedule(ada, everything, manager)).rejects.toThrow('tüm şirketlere erişimi olan');
  await expect(schedule(ada, { outputFolder: 'goreli' })).rejects.toThrow('Çıktı klasörü');
  await expect(schedule(ada, { id })).rejects.toThrow('kaydın sürümü');
  // The refused attempts have changed nothing: the version read at the start still fits, and this
  // first accepted change makes it 2.
  expect(await schedule(ada, { id, version, timeOfDay: '09:30' }, manager)).toMatchObject({ version: 2 });
});

test('whoever changes a schedule must be able to produce all that its maker’s run would tell', async () => {
  const { core, owner, ada, bora, schedule } = await office();
  const { id, version } = await schedule(ada);
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [ada] });
  const mine = { id, version, emailTo: ['ben@ornek.com'] };
  // The same id and version serve each refused attempt, since a refusal leaves the schedule as it
  // was.
  const refused = (fields: Parameters<typeof schedule>[1], message: string) =>
    expect(schedule(ada, { ...mine, ...fields }, manager)).rejects.toThrow(message);
  // The single company is Ada, which the manager may see, but the list beside it also names BORA.
  // One company out of reach is enough for a refusal.
  const sheets = { reportCode: 'analiz.yonetim-bilancosu', params: { sirket: ada, sirketler: 'ADA, BORA' } };
  await refused(sheets, 'erişim yetkiniz yok');
  await refused({ reportCode: 'analiz.sirketler-arasi', params: { sirket: ada } }, 'tüm şirketlere erişimi');

  const overview = { reportCode: 'genelbakis.gunluk-ozet', params: { sirket: ada } };
  const day = await schedule(ada, overview);
  // Only two modules stay open. The daily overview draws on others as well, so being allowed to
  // schedule reports doesn't suffice to take it over.
  const own = MODULE_IDS.map((moduleId) => ({
    moduleId,
    enabled: moduleId === 'yonetim' || moduleId === 'rapor',
  }));
  replaceUserModuleOverrides(core.database.db, manager.user.id, own);
  const narrow = await core.signedIn('yonetici');
  await expect(schedule(ada, { ...mine, ...overview, id: day.id }, narrow)).rejects.toThrow('modülü');
  // Two schedules exist at this point, and neither is shown to him.
  expect(await narrow.call('rapor.scheduleList', {})).toEqual([]);

  await schedule(bora, { reportCode: 'analiz.yonetim-bilancosu', params: { sirketler: 'BORA' } });
  const seen = async (by: typeof owner) => (await by.call('rapor.scheduleList', {})).length;
  expect(await seen(owner)).toBe(3);
  const other = await core.signedIn('yonetici', { id: 'baska', allCompanies: false, companyIds: [ada] });
  // Of the three schedules, the two for Ada are left; the one whose parameter names BORA is
  // hidden.
  expect(await seen(other)).toBe(2);
  const trail = await other.call('denetim.list', { entityTable: 'scheduled_reports' });
  // The audit trail keeps to the same limit, as its entries would otherwise give away the hidden
  // schedule's company.
  expect(JSON.stringify(trail)).not.toContain('BORA');
});

test('a report rests while its company is archived, and a closed account’s goes on for who saves it', async () => {
  const { core, owner, ada, schedule, passOn, list } = await office();
  const clerk = await core.signedIn('finans', { allCompanies: true });
  const { id, version } = await schedule(ada, {}, clerk);
  core.database.sqlite.prepare("UPDATE users SET status = 'kapali' WHERE id = ?").run(clerk.user.id);
  expect(await passOn('2026-01-16')).toMatchObject({ status: 'kismen' });
  // Saving hands the schedule over: createdBy becomes the owner, and from the next day the report
  // runs with his rights instead of failing on the closed account.
  expect(await schedule(ada, { id, version })).toMatchObject({ createdBy: owner.user.id });
  expect(await passOn('2026-01-17')).toMatchObject({ message: '1 rapor üretildi, 0 rapor hata verdi.' });

  core.database.sqlite.prepare("UPDATE companies SET status = 'arsiv' WHERE id = ?").run(ada);
  // A resting schedule is passed over without being marked as failed, so the job reports that
  // there was nothing to run.
  expect(await passOn('2026-01-18')).toMatchObject({ message: 'Çalışacak zamanlanmış rapor yok.' });
  expect(await list()).toMatchObject([{ nextRunAt: null, resting: 'ADA arşivde olduğu için çalışmaz.' }]);
  core.database.sqlite.prepare("UPDATE companies SET status = 'aktif' WHERE id = ?").run(ada);
  // The company is back at the same 08:00, but the pass before has already moved the count to that
  // moment. The 07:00 report that fell into the rest stays out.
  expect(await passOn('2026-01-18')).toMatchObject({ message: 'Çalışacak zamanlanmış rapor yok.' });
});

test('a report whose maker lost its company says so, and goes on for who saves it', async () => {
  const { core, owner, ada, schedule, passOn, list } = await office();
  const clerk = await core.signedIn('finans', { allCompanies: false, companyIds: [ada] });
  const { id, version } = await schedule(ada, {}, clerk);
  // The account stays open and only the company is taken away, so the run fails at the second
  // check of scheduleOwner, with a message other than that for a closed account.
  core.database.sqlite.prepare('DELETE FROM user_company_scope WHERE user_id = ?').run(clerk.user.id);
  expect(await passOn('2026-01-16')).toMatchObject({ status: 'kismen' });
  expect((await list())[0]?.lastMessage).toContain('artık görmediği için');
  expect(await schedule(ada, { id, version })).toMatchObject({ createdBy: owner.user.id });
  expect(await passOn('2026-01-17')).toMatchObject({ message: '1 rapor üretildi, 0 rapor hata verdi.' });
});

test('a report whose template was retired comes in the usual look', async () => {
  const { owner, ada, schedule, passOn } = await office();
  const layout = { headerText: 'Eski antet', logoPosition: 'sol', color: '#112233', footerText: '' } as const;
  const fields = { name: 'Antet', reportCode: 'zamanli-deneme', layout, isDefault: false };
  const { id, version } = await owner.call('rapor.templateSave', fields);
  await schedule(ada, { templateId: id });
  // The template is archived while the schedule still holds its id; the run must get past that
  // instead of failing.
  await owner.call('rapor.templateStatus', { id, version, status: 'arsiv', reason: 'Yeni antet' });
  expect(await passOn('2026-01-16')).toMatchObject({ message: '1 rapor üretildi, 0 rapor hata verdi.' });
});

test('a company’s report follows its new code, and goes to nobody who is given the old one', async () => {
  const { owner, bora, outputFolder, schedule, passOn } = await office();
  const params = { sirketler: 'BORA' };
  await schedule(bora, { reportCode: 'analiz.yonetim-bilancosu', params });
  const company = await owner.call('companies.get', { id: bora });
  // Renaming comes first and frees the code BORA for another company. The schedule was saved with
  // that text as its parameter, yet it has to stay with the company that was meant.
  await owner.call('companies.update', { ...company, code: 'B2', name: 'Bora' });
  await owner.call('companies.create', { code: 'BORA', name: 'Ceren' });
  expect(await passOn('2026-01-16')).toMatchObject({ message: '1 rapor üretildi, 0 rapor hata verdi.' });
  const text = readFileSync(join(outputFolder, readdirSync(outputFolder)[0] ?? ''), 'utf8');
  // The file tells of the renamed company and not of the new holder of its old code, and the list
  // shows the parameter as B2.
  expect([text.includes('Bora'), text.includes('Ceren')]).toEqual([true, false]);
  expect(await owner.call('rapor.scheduleList', {})).toMatchObject([{ params: { sirketler: 'B2' } }]);
});

test('whoever starts a schedule, it tells no more than its maker may see, and a late run keeps its own days', async () => {
  const { core, owner, ada, outputFolder, schedule, passOn } = await office();
  const clerk = await core.signedIn('finans', { allCompanies: false, companyIds: [ada] });
  const { id } = await schedule(ada, { reportCode: 'sirketler-ve-donemler', params: {} }, clerk);
  const read = () => readdirSync(outputFolder).map((name) => readFileSync(join(outputFolder, name), 'utf8'));
  // The owner starts the run and sees both companies, but the file holds only Ada: the rights that
  // count are those of the clerk who made the schedule.
  await owner.call('rapor.scheduleRun', { id });
  expect(read().map((text) => [text.includes('ADA'), text.includes('BORA')])).toEqual([[true, false]]);

  // Paused, so that the pass below adds no further file from this schedule.
  await owner.call('rapor.scheduleStatus', { id, version: 1, status: 'kapali', reason: 'Gerekmiyor' });
  const monthly = { schedule: 'aylik', dayOf: 31, timeOfDay: '17:00' } as const;
  await schedule(ada, { ...monthly, params: { sirket: ada, gun: '@ay-basi' } });
  await schedule(ada, { ...monthly, reportCode: 'mevzuat.aylik-bulten', params: {} });
  await passOn('2026-02-02');
  expect(read().some((text) => text.includes(`${ada} 2026-01-01`))).toBe(true);
  expect(read().some((text) => text.includes('Ocak 2026'))).toBe(true);
});
