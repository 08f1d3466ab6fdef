/*
 * Exercises reconciliation letters through the same named calls that the program answers, from the
 * import of a ledger to the letter, its answer, its task and its archive. Each test sets up its
 * own company and feeds ledgers as semicolon-separated lines. Amounts in expectations are whole
 * minor units, with underscores set so that `2_800_75` reads as 2.800,75; a net debit is positive
 * and a net credit negative. Calls that change a record pass the version it has at that moment, so
 * steps within a test can't be reordered without renumbering.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../../testing/test-core.ts';
import { importLedger, TEST_LEDGER, testCustomers } from '../../testing/test-customers.ts';
import { reportText } from '../../testing/test-reports.ts';

// Follows one letter through its whole life. Its version rises with each change: 2 after the
// answer, 3 with the task, and so on up to 8 in the archive.
test('a letter is prepared once, printed, answered with a difference and given one task', async () => {
  const { core, owner, companyId, periodId, customerId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: 'C1' });
  // Same company, period, direction and day each time, so two calls differ only in the accounts
  // asked for.
  const prepare = (...anahtarlar: string[]) =>
    owner.call('cariMutabakat.uret', {
      companyId,
      periodId,
      yon: 'musteri',
      tarih: '2025-12-31',
      anahtarlar,
    });
  // Four keys lead to two letters and one skipped account: the repeated C1 is written once and
  // isn't reported as skipped.
  const { olusan, atlanan } = await prepare('C1', 'C1', 'O1', 'C11');
  expect(olusan).toMatchObject([
    { letterNo: 'MM-2025-0001', vergiNo: '1234567890', bakiyeMinor: 2_800_75 },
    { letterNo: 'MM-2025-0002', bakiyeMinor: -300_00 },
  ]);
  expect(atlanan).toMatchObject([{ anahtar: 'O1' }]);
  // C1 already has an active letter for this day, so asking again writes nothing.
  expect((await prepare('C1')).olusan).toEqual([]);
  // The year's last quarter ends on the same day, with the same letters.
  const quarter = { companyId, year: 2025, interimMonths: 3, startDate: '2025-10-01', endDate: '2025-12-31' };
  // The quarter lies inside the year and shares its last day. Letters go by that day and not by
  // the period, so the quarter lists the two that exist and gets no new one.
  const { id: quarterId } = await owner.call('periods.create', quarter);
  const ofQuarter = { companyId, periodId: quarterId, yon: 'musteri', tarih: '2025-12-31' } as const;
  expect((await owner.call('cariMutabakat.uret', { ...ofQuarter, anahtarlar: ['C1'] })).olusan).toEqual([]);
  expect((await owner.call('cariMutabakat.liste', ofQuarter)).items).toHaveLength(2);

  const id = olusan[0]?.id ?? '';
  const code = 'musteri.cari-mutabakat-mektubu';
  const letter = await reportText(owner, code, { mektup: id });
  expect(letter).toContain('Ada sizden 2.800,75 ₺ alacaklıdır');
  // Its reader is told of the company, not of the program.
  expect(letter).not.toMatch(/Üretim|sürümü|Motor|Veri tarihi|Zevra/);
  await owner.call('rapor.generate', { code, params: { mektup: id }, format: 'pdf' });
  // The name is made of the report's title, the letter's `fileLabel` and the day on the test's
  // clock, 2026-01-15.
  expect(core.shell.asked.files.at(-1)?.defaultPath).toMatch(
    /ADA Cari hesap mutabakat mektubu MM-2025-0001 .+_2026-01-15_\d{4}\.pdf$/,
  );
  const reply = {
    id,
    version: 1,
    yanit: 'mutabik_degil',
    tarih: '2026-01-14',
    karsiBakiyeMinor: 400_00,
    karsiYon: 'bizden_alacakli',
  } as const;
  // The customer claims that 400,00 is owed to him, which on our side is -400,00. Less our
  // 2.800,75 that gives a difference of -3.200,75.
  expect((await owner.call('cariMutabakat.yanit', reply)).farkMinor).toBe(-3_200_75);
  expect((await owner.call('cariMutabakat.gorevOlustur', { id, version: 2 })).durum).toBe('olusturuldu');
  // Finding an existing task changes nothing on the letter, which is why the next answer still
  // passes version 3.
  expect((await owner.call('cariMutabakat.gorevOlustur', { id, version: 3 })).durum).toBe('zaten-var');

  // The task follows a corrected answer. Once it is done, another difference takes another one; a cancelled one is none.
  const answer = (version: number, karsiBakiyeMinor: number) =>
    owner.call('cariMutabakat.yanit', { ...reply, version, karsiBakiyeMinor });
  const openTask = async (version: number) =>
    (await owner.call('cariMutabakat.gorevOlustur', { id, version })).durum;
  const taskNow = async () => (await owner.call('gorev.liste', { companyId })).items[0]?.task;
  // Reads the task again just before ending it, because a corrected answer also rewrites the task
  // and an id or version kept from earlier could be stale.
  const endTask = async (status: 'tamamlandi' | 'iptal') => {
    const { id: taskId = '', version = 0 } = (await taskNow()) ?? {};
    await owner.call('tasks.setStatus', { id: taskId, version, status, reason: 'Bitti' });
  };
  await answer(3, 500_00);
  // The claim is now 500,00, so the difference is -500,00 - 2.800,75 = -3.300,75, and the open
  // task takes it into its title.
  expect((await taskNow())?.title).toContain('3.300,75');
  await endTask('tamamlandi');
  // The finished task belongs to the former difference. A new answer lets go of it, so that
  // another can be made.
  expect(await answer(4, 600_00)).toMatchObject({ gorevId: null });
  expect(await openTask(5)).toBe('olusturuldu');
  await endTask('iptal');
  // The cancelled task may still be known to the letter, but the count treats the difference as
  // having none.
  expect((await owner.call('cariMutabakat.liste', { companyId })).ozet.gorevsizFarkli).toBe(1);
  // Ending a task leaves the letter's version alone: it went from 5 to 6 when the second task was
  // made and is still 6.
  expect(await openTask(6)).toBe('olusturuldu');

  await owner.call('cariMutabakat.arsivle', { id, version: 7, status: 'arsiv', reason: 'Yenisi yazılacak' });
  await prepare('C1');
  // With the first letter archived, C1 was free for a new one. Bringing the old one back would
  // make two active letters for one balance, so it is refused and the error names the one in its
  // place. The number 0003 also shows that the requests which wrote nothing used up no number.
  await expect(
    owner.call('cariMutabakat.arsivle', { id, version: 8, status: 'aktif', reason: 'Geri alındı' }),
  ).rejects.toThrow('MM-2025-0003');
});

// The draft is made from a saved report, so the letter has to be generated as a file first.
test('an e-mail with a letter names its sender and nothing of the program', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  const { olusan } = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['C1'] });
  // Answers the file dialog in advance; it must be queued before the report is generated.
  core.shell.picks.push([join(testFolder(), 'mektup.docx')]);
  const code = 'musteri.cari-mutabakat-mektubu';
  const saved = await owner.call('rapor.generate', {
    code,
    params: { mektup: olusan[0]?.id ?? '' },
    format: 'docx',
  });
  const reportId = saved.status === 'ok' ? saved.report.id : '';
  const { subject, body } = await owner.call('paylasim.taslak', { reportId });
  expect(subject).toBe('Cari hesap mutabakat mektubu · Ada');
  expect(body).toContain('Şirket: Ada');
  // The report's own description speaks of the screen where letters are made, which would say
  // nothing to the recipient. The check fails if that text gets into the mail.
  expect(body).not.toContain('ekranı');
});

// Covers both places that warn: the list of letters and the history of saved files.
test('a letter and its saved file say so once its only invoice is no longer in the ledger', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // The sole entry of C8, so without it the account is gone from the ledger altogether and not
  // merely at another balance.
  const cancelled = '10.12.2025;F-8;120.01;C8;Bora;55,00;;';
  await importLedger(core, companyId, [...TEST_LEDGER, cancelled]);
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  const { olusan } = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['C8'] });
  core.shell.picks.push([join(testFolder(), 'mektup.docx')]);
  const params = { mektup: olusan[0]?.id ?? '' };
  await owner.call('rapor.generate', { code: 'musteri.cari-mutabakat-mektubu', params, format: 'docx' });
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  expect(await saidOfFile()).toBeNull();
  // Importing the ledger again without that line takes the place of the earlier import. Letter and
  // file stay as they were written; only what is said of them changes.
  await importLedger(core, companyId, TEST_LEDGER);
  expect(await saidOfFile()).toContain('55,00 ₺ idi');
  expect((await owner.call('cariMutabakat.liste', { companyId })).items).toMatchObject([
    { outdated: expect.stringContaining('55,00 ₺ idi, bugün kayıtlarda yok') },
  ]);
  // Who answered that he owes nothing was right.
  const reply = { id: params.mektup, version: 1, tarih: '2026-01-14', yanit: 'mutabik_degil' } as const;
  // The letter asked for 55,00 and the customer answers 0. The ledger now agrees with him, so the
  // difference counts as closed and needs no task.
  await owner.call('cariMutabakat.yanit', { ...reply, karsiBakiyeMinor: 0, karsiYon: 'bize_borclu' });
  const { items, ozet } = await owner.call('cariMutabakat.liste', { companyId });
  expect([items[0]?.outdated, ozet.gorevsizFarkli]).toEqual([expect.stringContaining('fark kapandı'), 0]);
});

// C11 is the control: its balance is untouched by the late invoice and its letter must stay
// without a warning.
test('a letter that waits for its answer says so once the ledger has another balance', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  const request = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  await owner.call('cariMutabakat.uret', { ...request, anahtarlar: ['C1', 'C11'] });
  // Adds 100,00 to the debit of C1, which turns 2.800,75 into 2.900,75.
  const late = '28.12.2025;F-5;120.01;C1;Çelik Yapı;100,00;;';
  await importLedger(core, companyId, [...TEST_LEDGER, late]);
  const { items } = await owner.call('cariMutabakat.liste', { companyId });
  expect(new Map(items.map(({ anahtar, outdated }) => [anahtar, outdated]))).toEqual(
    new Map([
      ['C1', expect.stringContaining('2.800,75 ₺ idi, bugün 2.900,75 ₺')],
      ['C11', null],
    ]),
  );
  const letter = items.find(({ anahtar }) => anahtar === 'C1');
  const reply = { id: letter?.id ?? '', tarih: '2026-01-14', karsiYon: 'bize_borclu' } as const;
  // Saves an answer and reads the warning back from the list, since that is where the letter is
  // compared with the ledger.
  const outdatedAfter = async (answer: { version: number; yanit: 'mutabik' | 'mutabik_degil' }) => {
    await owner.call('cariMutabakat.yanit', { ...reply, ...answer, karsiBakiyeMinor: 2_900_75 });
    const { items: answered } = await owner.call('cariMutabakat.liste', { companyId });
    return answered.find(({ id }) => id === reply.id)?.outdated;
  };
  // Agreeing doesn't silence the warning: the customer agreed to 2.800,75, and the ledger now says
  // 2.900,75.
  expect(await outdatedAfter({ version: 1, yanit: 'mutabik' })).toContain('Yanıt eski bakiye içindir');
  // Here he disagreed and named 2.900,75, which is exactly what the ledger has by now, so nothing
  // is left to clear up.
  expect(await outdatedAfter({ version: 2, yanit: 'mutabik_degil' })).toContain('fark kapandı');
  // Nobody needs a task for it any more.
  const { ozet } = await owner.call('cariMutabakat.liste', { companyId });
  // The answer remains a disagreement in the statistics, although it no longer calls for a task.
  expect([ozet.farkli, ozet.gorevsizFarkli]).toEqual([1, 0]);
});

// A wrong tax number matters only until the answer is in, unlike a changed balance, which is still
// reported after the customer has agreed.
test('a letter that waits for its answer says so once its reader’s tax number was corrected', async () => {
  const { core, owner, companyId, periodId, customer, customerId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  // The link has to exist before the letter is written: through it the letter gets the tax number
  // of the customer's record.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: 'C1' });
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  const { olusan } = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['C1'] });
  const said = async () => (await owner.call('cariMutabakat.liste', { companyId })).items[0]?.outdated;
  expect(await said()).toBeNull();
  const { id, version, title } = customer;
  await owner.call('musteri.customerUpdate', { id, version, title, taxNo: '9876543210' });
  expect(await said()).toContain('vergi numarası 1234567890 idi, bugün 9876543210');
  const reply = { id: olusan[0]?.id ?? '', version: 1, yanit: 'mutabik', tarih: '2026-01-14' } as const;
  await owner.call('cariMutabakat.yanit', reply);
  expect(await said()).toBeNull();
});

// The same schedule runs three times: once while the letter is right, once after its balance has
// moved, and once after it was archived.
test('a schedule sends no letter whose balance is wrong by now, and none that was put away', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  const { olusan } = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['C1'] });
  const letterId = olusan[0]?.id ?? '';
  const { id } = await owner.call('rapor.scheduleSave', {
    name: 'Hatırlatma',
    reportCode: 'musteri.cari-mutabakat-mektubu',
    format: 'docx',
    schedule: 'haftalik',
    dayOf: 1,
    timeOfDay: '07:00',
    params: { mektup: letterId },
    outputFolder: testFolder(),
    emailTo: [],
  });
  const run = () => owner.call('rapor.scheduleRun', { id });
  expect(await run()).toMatchObject({ schedule: { lastResult: 'basarili' } });
  await importLedger(core, companyId, [...TEST_LEDGER, '28.12.2025;F-5;120.01;C1;Çelik Yapı;100,00;;']);
  // The run fails with the text of the warning itself, so the user learns both balances.
  await expect(run()).rejects.toThrow('2.800,75 ₺ idi, bugün 2.900,75 ₺');
  // Version 1 is still valid here: neither the runs nor the newer ledger have changed the letter.
  const change = { id: letterId, version: 1, status: 'arsiv', reason: 'Bakiye değişti' } as const;
  await owner.call('cariMutabakat.arsivle', change);
  await expect(run()).rejects.toThrow('arşivde');
  // The schedule isn't deleted; it stays in the list with a reason for resting.
  expect(await owner.call('rapor.scheduleList', {})).toMatchObject([{ resting: expect.any(String) }]);
});

// Two files that cover different halves of the year add up, whereas a file for the same days takes
// the place of the older one.
test('a letter hears of an archived ledger that was one of several', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const load = (...lines: string[]) =>
    importLedger(core, companyId, ['Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', ...lines]);
  // The first half brings 1.000,00 + 5,00 and the second 20,00 + 3,00, together 1.028,00.
  const { id } = await load(
    '01.01.2025;120.01;Çelik;Açılış;1.000,00;',
    '30.06.2025;120.01;Çelik;Satış;5,00;',
  );
  await load('01.07.2025;120.01;Çelik;Satış;20,00;', '31.12.2025;120.01;Çelik;Satış;3,00;');
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['120.01'] });
  // Archiving the first half leaves 23,00 from the second, and the letter has to report that as a
  // changed balance.
  await owner.call('musteri.ledgerBatchStatus', { id, version: 1, status: 'arsiv', reason: 'Yanlış dosya' });
  expect((await owner.call('cariMutabakat.liste', { companyId })).items).toMatchObject([
    { outdated: expect.stringContaining('1.028,00 ₺ idi, bugün 23,00 ₺') },
  ]);
});

// With no ledger left there is no balance to compare, so the warning speaks of the archive instead
// of naming a new amount.
test('a letter whose only ledger was put away says so until it is back', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const { id } = await importLedger(core, companyId, [
    'Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
    '01.01.2025;120.01;Çelik;Açılış;5,00;',
    '31.12.2025;120.01;Çelik;Satış;5,00;',
  ]);
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['120.01'] });
  const after = async (version: number, status: 'aktif' | 'arsiv') => {
    await owner.call('musteri.ledgerBatchStatus', { id, version, status, reason: 'Yanlış dosya' });
    return (await owner.call('cariMutabakat.liste', { companyId })).items.map(({ outdated }) => outdated);
  };
  expect(await after(1, 'arsiv')).toEqual([expect.stringContaining('arşive alındı')]);
  // The warning disappears by itself once the ledger is active again, because it is worked out
  // when the list is read.
  expect(await after(2, 'aktif')).toEqual([null]);
});

// The accounts get new codes while names and balances stay the same. The letter was written to
// 120.01.001 and must recognise its customer in 120.A.1.
test('a letter finds its customer under a new code', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const load = (codes: string) =>
    importLedger(core, companyId, [
      'Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
      `01.01.2025;${codes}1;Çelik Yapı;Açılış;600,00;`,
      `31.12.2025;${codes}2;Demir Gıda;Satış;5,00;`,
    ]);
  await load('120.01.00');
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['120.01.001'] });
  await load('120.A.');
  // A search by the old code alone would find nothing and call the letter outdated.
  expect((await owner.call('cariMutabakat.liste', { companyId })).items).toMatchObject([{ outdated: null }]);
  expect((await owner.call('cariMutabakat.adaylar', scope)).adaylar).toMatchObject([
    { anahtar: '120.A.1', bakiyeMinor: 600_00 },
    { anahtar: '120.A.2', bakiyeMinor: 5_00 },
  ]);
});

// The two customers swap codes from one year to the next, and their names come back shortened or
// in capitals. The links of 2025 go by code, so following them blindly would give each the other's
// balance.
test('a new program that numbers customers anew and spells their names otherwise gives nobody another’s letter', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const { id: other } = await owner.call('musteri.customerCreate', { companyId, title: 'Çınar Yapı' });
  const load = (day: string, ...firms: string[]) =>
    importLedger(core, companyId, [
      'Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
      ...firms.map((firm) => `${day};${firm};`),
    ]);
  await load('01.01.2025', '120.01;Çelik Yapı A.Ş.;Açılış;7,00', '120.02;Çınar Yapı San. Tic.;Açılış;9,00');
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  await owner.call('musteri.ledgerLinkSave', { customerId: other, counterpartyCode: '120.02' });
  // In the new year 120.01 is the firm that had 120.02 and the other way round. The amounts
  // differ, 9,00 and 7,00, so that a mix-up shows.
  await load('01.01.2026', '120.01;ÇINAR YAPI SANAYİ Tİ;Açılış;9,00', '120.02;Çelik Yapı Anonim;Açılış;7,00');
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2026-01-01' } as const;
  const { adaylar } = await owner.call('cariMutabakat.adaylar', scope);
  // Compares by customer and not by code, since the code is the very thing that changed hands.
  expect(new Map(adaylar.map(({ musteriId, bakiyeMinor }) => [musteriId, bakiyeMinor]))).toEqual(
    new Map([
      [customerId, 7_00],
      [other, 9_00],
    ]),
  );
});

// Without the entries of 1 January the ledger starts on 05.03.2025, and what was owed before that
// day may be lacking.
test('a ledger that begins late gives letters only after a confirmation, which they carry', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(
    core,
    companyId,
    TEST_LEDGER.filter((line) => !line.startsWith('01.01.')),
  );
  const request = { companyId, periodId, yon: 'musteri' as const, tarih: '2025-12-31', anahtarlar: ['C1'] };
  // Without the confirmation the whole request is refused, and the message names the day on which
  // the ledger begins.
  await expect(owner.call('cariMutabakat.uret', request)).rejects.toThrow('05.03.2025 tarihinden başlıyor');
  expect(
    (await owner.call('cariMutabakat.uret', { ...request, kapsamUyarisiOnaylandi: true })).olusan[0]?.note,
  ).toContain('Kapsam uyarısı onaylandı');
});

// The receivable of Çelik Yapı was moved to 128.01, so 120.01 stands at zero: 900,00 less 900,00.
// A letter about that account alone would read as if nothing were owed, while 900,00 - 200,00 =
// 700,00 is still doubtful.
test('a letter about a settled account isn’t written unasked while its customer’s debt is in dispute', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, [
    'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
    '01.01.2025;1;120.01;Çelik Yapı;Açılış;900,00;',
    '01.01.2025;1;120.02;Demir Gıda;Açılış;50,00;',
    '01.09.2025;2;128.01;Çelik Yapı;Dava;900,00;',
    '01.09.2025;2;120.01;Çelik Yapı;Dava;;900,00',
    '31.12.2025;3;128.01;Çelik Yapı;Tahsilat;;200,00',
    '31.12.2025;4;127.01;Bora;Vadesi geçen alacak;40,00;',
    '31.12.2025;4;120.03;Bora;Vadesi geçen alacak;;40,00',
  ]);
  // Passes no confirmation, so any warning that needs one makes the call fail.
  const write = (anahtar: string) =>
    owner.call('cariMutabakat.uret', {
      companyId,
      periodId,
      yon: 'musteri',
      tarih: '2025-12-31',
      anahtarlar: [anahtar],
    });
  await expect(write('120.01')).rejects.toThrow('Çelik Yapı firmasından 700,00 ₺ alacak şüpheli');
  await expect(write('120.03')).rejects.toThrow('Bora firmasından 40,00 ₺ alacak diğer');
  // Demir Gıda has nothing on 127 or 128, and its letter is written straight away with no note.
  expect((await write('120.02')).olusan).toMatchObject([{ note: null }]);
});

// The two rows mirror each other: a customer's advance is a credit on 340 and an advance to a
// supplier a debit on 159. Both must come out as a positive 80,00 in the warning.
test.each([
  ['musteri', '120.01;Ege Beton;Satış;300,00;', '340.07;EGE BETON A.Ş.;Avans;;80,00'],
  ['satici', '320.01;Ege Beton;Alış;;300,00', '159.07;EGE BETON A.Ş.;Avans;80,00;'],
] as const)(
  'a letter (%s) isn’t written unasked beside an advance that it leaves out',
  async (yon, trade, advance) => {
    const { core, owner, companyId, periodId } = await testCustomers();
    // The last line gives a firm with another name the same advance under code 08. It belongs to
    // no candidate, so it may neither raise a warning of its own nor be added to the 80,00.
    await importLedger(core, companyId, [
      'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
      `01.01.2025;1;${trade}`,
      `31.12.2025;2;${advance}`,
      `31.12.2025;3;${advance.replace('07;EGE', '08;MERT')}`,
    ]);
    const { adaylar } = await owner.call('cariMutabakat.adaylar', {
      companyId,
      periodId,
      yon,
      tarih: '2025-12-31',
    });
    // There is one candidate, as advance accounts get no letter here, and it has one warning. The
    // firm is matched although one account writes its name in capitals and with the company form.
    expect(adaylar.map(({ uyarilar }) => uyarilar.filter((text) => text.includes('avans')))).toEqual([
      [expect.stringContaining('Ege Beton firmasının 80,00 ₺')],
    ]);
  },
);

// Both ledgers have the same days, account and amounts; only the description of the first line
// tells carried balances from ordinary sales.
test('the ledger of a later quarter tells whole balances only if it begins with some', async () => {
  const { core, owner, companyId } = await testCustomers();
  const days = { startDate: '2025-04-01', endDate: '2025-06-30' };
  const { id: periodId } = await owner.call('periods.create', {
    companyId,
    year: 2025,
    interimMonths: 3,
    ...days,
  });
  const warningsOf = async (firstLine: string) => {
    const lines = ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', `01.04.2025;120.01;${firstLine};10;`];
    await importLedger(core, companyId, [...lines, '30.06.2025;120.01;Tahsilat;;4']);
    const request = { companyId, periodId, yon: 'musteri', tarih: days.endDate } as const;
    return (await owner.call('cariMutabakat.adaylar', request)).uyarilar;
  };
  // A ledger that opens with a sale on 1 April doesn't tell what was owed from January to March,
  // so the user is warned.
  expect(await warningsOf('Satış')).toEqual([expect.stringContaining('(01.01.2025) başlamıyor')]);
  // `Devir` marks the 10 as carried forward, which makes the balance whole although the ledger
  // begins in April.
  expect(await warningsOf('Devir')).toEqual([]);
});

// Smith has the same code, 120.03.001, in pounds and in lira with different balances. Matching by
// code without the currency would call his pound letter outdated.
test('each currency has letters of its own, and a newer ledger of others changes none', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const load = (currency: string, ...lines: string[]) =>
    importLedger(core, companyId, ['Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', ...lines], {
      currency,
    });
  // The only ledger so far, so the first letter is in pounds without a currency being asked for.
  await load(
    'GBP',
    '01.01.2025;120.03.001;Smith;Açılış;18.000,00;',
    '31.12.2025;120.03.002;Jones;Satış;1,00;',
  );
  const scope = { companyId, periodId, yon: 'musteri', tarih: '2025-12-31' } as const;
  const written = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['120.03.001'] });
  expect(written.olusan).toMatchObject([{ para: 'GBP', bakiyeMinor: 18_000_00 }]);
  await load('EUR', '01.01.2025;120.04.001;Müller;Açılış;7,00;', '31.12.2025;120.04.002;Schmidt;Satış;1,00;');
  await load(
    'TRY',
    '01.01.2025;120.03.001;Smith;Açılış;900.000,00;',
    '31.12.2025;120.01.001;Çelik;Satış;1,00;',
  );
  // His card changes nobody else's balance.
  await load('TRY', '31.12.2025;120.01.001;Çelik;Satış;3,00;');
  const { items } = await owner.call('cariMutabakat.liste', { companyId });
  // Four imports later the pound letter still stands, since none of the later ones was in its
  // currency.
  expect(items.map(({ outdated }) => outdated)).toEqual([null]);
  // With several currencies the lira ledger is the one read, and the others are offered beside it.
  // Çelik has 3,00 from his newer card, while Smith keeps his 900.000,00. `mevcutMektupId` is null
  // for Smith because his pound letter isn't a letter for this balance.
  expect(await owner.call('cariMutabakat.adaylar', scope)).toMatchObject({
    kaynak: { para: 'TRY' },
    paralar: ['TRY', 'EUR', 'GBP'],
    uyarilar: [],
    adaylar: [
      { anahtar: '120.01.001', bakiyeMinor: 3_00 },
      { anahtar: '120.03.001', bakiyeMinor: 900_000_00, mevcutMektupId: null },
    ],
  });
  // For the same customer and day a second letter is therefore allowed in the other currency.
  const inLira = await owner.call('cariMutabakat.uret', { ...scope, anahtarlar: ['120.03.001'] });
  expect(inLira.olusan).toMatchObject([{ para: 'TRY', bakiyeMinor: 900_000_00 }]);
});

// Each row holds a title, the ledger lines, the day of the balance and the number of warnings
// expected. Account 120.01 comes to 10 + 5 = 15,00 in all of them, so the letter must be the same
// whatever is missing elsewhere. The second and third rows differ only in the collection that
// gives 120.02 a movement. In the fourth the ledger ends on Friday 30 January, one day before a
// Saturday, and in the last it stops eighteen days short.
test.each([
  [
    'a month’s ledger that begins with what was carried',
    ['01.03.2026;120.01;Devir;10;', '31.03.2026;120.01;Satış;5;'],
    '2026-03-31',
    0,
  ],
  [
    'one that names also who had no movement',
    ['01.03.2026;120.01;Devir;10;', '01.03.2026;120.02;Devir;7;', '31.03.2026;120.01;Satış;5;'],
    '2026-03-31',
    0,
  ],
  [
    'one that may name only who had some',
    [
      '01.03.2026;120.01;Devir;10;',
      '01.03.2026;120.02;Devir;7;',
      '30.03.2026;120.02;Tahsilat;;7',
      '31.03.2026;120.01;Satış;5;',
    ],
    '2026-03-31',
    1,
  ],
  ['days without work', ['01.01.2026;120.01;Açılış;10;', '30.01.2026;120.01;Satış;5;'], '2026-01-31', 0],
  [
    'a ledger that ends early',
    ['01.03.2026;120.01;Devir;10;', '13.03.2026;120.01;Satış;5;'],
    '2026-03-31',
    1,
  ],
])('what is missing is said to the user alone: %s', async (_, lines, tarih, warnings) => {
  const { core, owner, companyId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const scope = { companyId, periodId, yon: 'musteri', tarih } as const;
  expect((await owner.call('cariMutabakat.adaylar', scope)).uyarilar).toHaveLength(warnings);
  // The confirmation is given in every case, so that rows with a warning get their letter too.
  const order = { ...scope, anahtarlar: ['120.01'], kapsamUyarisiOnaylandi: true };
  const [letter] = (await owner.call('cariMutabakat.uret', order)).olusan;
  const text = await reportText(owner, 'musteri.cari-mutabakat-mektubu', { mektup: letter?.id ?? '' });
  // The `s` flag lets the pattern run across line breaks between the account code and the balance
  // sentence.
  expect(text).toMatch(/Cari hesap kodu: 120\.01.*cari hesabınız 15,00 ₺/s);
  // The warning is for the user who writes the letter; the recipient must not read that something
  // may be lacking.
  expect(text).not.toContain('eksik');
});

// Both files are dated the same day, yet the second doesn't displace the first, because they hold
// different accounts. Customers read 10,00 from 120.01; suppliers read the credit of 30,00 on
// 320.01 as -30,00.
test('of a ledger in two files each direction reads the one with its accounts', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  for (const line of ['120.01;10;', '320.01;;30'])
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Borç;Alacak', `01.01.2025;${line}`]);
  for (const [yon, bakiyeMinor] of [
    ['musteri', 10_00],
    ['satici', -30_00],
  ] as const)
    expect(
      (await owner.call('cariMutabakat.adaylar', { companyId, periodId, yon, tarih: '2025-01-31' })).adaylar,
    ).toMatchObject([{ bakiyeMinor }]);
});
