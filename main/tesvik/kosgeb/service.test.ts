/*
 * Runs the KOSGEB calls end to end against a test core with a database and a settable clock, and
 * checks what a user would see afterwards: file details, cash items, support records, alerts and
 * report text. The kosgeb helper starts a company and returns short functions that the tests
 * share; a test then changes one thing at a time and reads the result again. Edits carry the
 * version of the record they change, so the version numbers written in a test depend on the calls
 * before them.
 */
import { expect, test } from 'vitest';
import type { InputOf } from '#shared/contracts/define.ts';
import type { kosDestekSatiriKaydet, kosDosyaKaydet } from '#shared/contracts/tesvik/kosgeb/records.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '#shared/tesvik/dosya/report-code.ts';
import type { KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import { findById, saveWithHistory, systemContext } from '../../db/history/save.ts';
import { cashflowItems, destekSupports, kosSupportLines } from '../../db/schema/index.ts';
import { insertCalcSnapshot } from '../../db/stores/karar/calc-snapshots.ts';
import { listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

const reason = 'Kurul kararı geldi';

/** A closed programme that asks for a jury score and a manufacturer, and a file without a programme. */
async function kosgeb() {
  // The clock starts at 20 March 2026; the dates in the tests, such as 19 March for a late payment
  // or 22 March for a near deadline, depend on it.
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z' });
  const { db } = core.database;
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const file = (values: Partial<InputOf<typeof kosDosyaKaydet>> = {}) =>
    owner.call('kos.dosyaKaydet', { companyId, title: 'Pres hattı', subprogram: 'kobigel', ...values });
  // Unless a test says otherwise, a line expects 800.00, written in minor units as 800_00, on 4
  // May 2026.
  const line = (fileId: string, values: Partial<InputOf<typeof kosDestekSatiriKaydet>> = {}) =>
    owner.call('kos.destekSatiriKaydet', {
      companyId,
      fileId,
      element: 'Makine',
      officialAmountMinor: 800_00,
      dueOn: '2026-05-04',
      ...values,
    });
  const transfer = (fileId: string) => owner.call('kos.nakitPlaninaAktar', { companyId, fileId });
  const detail = (fileId: string) => owner.call('kos.dosyaDetay', { companyId, fileId });
  const setStatus = (target: KosTarget, id: string, version: number, status: 'aktif' | 'arsiv') =>
    owner.call('kos.durumDegistir', { companyId, target, id, version, status, reason });
  // Line and item are read from the database at each call, so the same lineId shows whatever item
  // the line is linked to at that moment.
  const itemOf = (lineId: string) =>
    findById({ db }, cashflowItems, findById({ db }, kosSupportLines, lineId)?.cashflowItemId ?? '');
  return { core, db, owner, companyId, file, line, transfer, detail, setStatus, itemOf };
}

test('an application is judged by the criteria of its programme, and a closed programme is named', async () => {
  const { owner, companyId, file, detail } = await kosgeb();
  const program = await owner.call('destek.programKaydet', {
    code: 'KG',
    name: 'Gelişim',
    institution: 'KOSGEB',
    programStatus: 'yeni_basvuruya_kapali',
  });
  const version = await owner.call('destek.surumKaydet', {
    programId: program.id,
    versionLabel: '2025',
    callNo: '1',
    officialUrl: 'https://example.org',
    documentVersion: '1',
    documentHash: 'ab'.repeat(32),
    checkedOn: '2026-01-10',
    verification: 'dogrulandi',
  });
  const source = { versionId: version.id, sourceRef: 'Yönerge md. 4', verification: 'dogrulandi' } as const;
  const criterion = { ...source, target: 'olcut', kind: 'isletme' } as const;
  await owner.call('destekKatalog.ekKaydet', {
    ...criterion,
    code: 'juri_puani',
    label: 'Jüri puanı',
    paramText: '60',
  });
  await owner.call('destekKatalog.ekKaydet', {
    ...criterion,
    code: 'ortaklik_payi',
    label: 'Ortaklık payı',
    paramText: '30',
    exceptionFact: 'ortaklikMuaf',
  });
  await owner.call('destekKatalog.ekKaydet', {
    ...source,
    target: 'kosul',
    element: 'Kredi faizi',
    supportKind: 'faiz_kar_payi',
    capMinor: 500_000_00,
    termMonths: 24,
  });
  // The score of 59 misses the required 60 by one and fails the application, while the stated
  // ortaklikMuaf fact turns the second criterion to 'muaf'.
  const { id: fileId } = await file({
    programId: program.id,
    versionId: version.id,
    jurorScore: 59,
    extraFacts: { ortaklikMuaf: true },
  });
  // The usable amount comes to the 300,000 allocated, which is below both the 400,000 accepted and
  // the limit of 500,000. The request of 600,000 lies above that limit and brings the issue text.
  const credit = await owner.call('kos.krediKaydet', {
    companyId,
    fileId,
    bankName: 'Ege Bank',
    kosgebBasisMinor: 400_000_00,
    requestedMinor: 600_000_00,
    bankAllocatedMinor: 300_000_00,
    bankStatus: 'tahsis_edildi',
  });
  // 20 percent of the usable 300,000 is exactly 60,000, which is the case the expected warning
  // describes: an amount equal to principal times score.
  await owner.call('kos.destekSatiriKaydet', {
    companyId,
    fileId,
    creditId: credit.id,
    element: 'Faiz',
    supportKind: 'faiz_kar_payi',
    officialAmountMinor: 60_000_00,
    scoreText: '%20',
  });
  expect(await detail(fileId)).toMatchObject({
    assessment: { status: 'olumsuz', failed: ['Jüri puanı'], results: [{}, { status: 'muaf' }] },
    credits: [
      {
        usable: { value: '300000' },
        issues: ['Bankadan talep edilen tutar programın kredi üst limitini aşıyor.'],
      },
    ],
    supports: [{ warning: expect.stringContaining('anapara × destek puanına eşit') }],
  });
  const { headline } = await owner.call('kos.dosyalar', { companyId });
  expect(headline).toContain('1 dosya başvuru aşamasında ama programı yeni başvuruya açık görünmüyor.');
  const report = await reportText(owner, TUBITAK_KOSGEB_REPORT_CODE, { sirket: companyId });
  expect(report).toContain('Jüri puanı Sağlanmıyor');
  // The TÜBİTAK screen asks for its own files only.
  const others = { sirket: companyId, kurum: 'tubitak' };
  expect(await reportText(owner, TUBITAK_KOSGEB_REPORT_CODE, others)).not.toContain('Jüri puanı');
  // The amounts must stand in the order of the columns: accepted by KOSGEB, allocated by the bank,
  // usable.
  expect(report).toMatch(/Banka tahsis etti .*400\.000,00.*300\.000,00.*300\.000,00/);
});

test('expected supports enter the cash plan once, and their items follow line and file', async () => {
  const { core, db, owner, companyId, file, line, transfer, setStatus, itemOf } = await kosgeb();
  const opened = await file({ stage: 'izleme' });
  const { id: fileId } = opened;
  const support = await line(fileId);
  await line(fileId, { element: 'Yazılım', dueOn: null });
  const archived = await line(fileId, { element: 'Fuar' });
  await line(fileId, { element: 'Kira', state: 'iade_edildi', paidMinor: 90_00, paidOn: '2026-03-02' });
  await setStatus('destek-satiri', archived.id, 1, 'arsiv');
  const noDate = 'Yazılım: Beklenen tarih girilmemiş; nakit planına alınmadı.';
  // Of four lines one gets an item. The one without a date is reported as skipped, while the
  // archived line and the one already paid back are passed over in silence.
  expect(await transfer(fileId)).toEqual({ created: 1, skipped: [noDate] });
  expect(itemOf(support.id)).toMatchObject({
    kind: 'tahsilat',
    title: 'KOSGEB · Makine',
    counterparty: 'KOSGEB',
    amountMinor: 800_00,
    probability: 'olasi',
  });
  expect(await transfer(fileId)).toEqual({
    created: 0,
    skipped: ['Makine: Bu satır zaten nakit planına bağlı; çift kayıt oluşturulmaz.', noDate],
  });
  // A link that was lost is found again.
  saveWithHistory(
    kosSupportLines,
    { id: support.id, version: 2, cashflowItemId: null },
    systemContext(db, TEST_TIME),
  );
  // With the link cleared, the transfer still recognises the item that belongs to the line, so no
  // second item arises; the link is restored, as the itemOf checks below show.
  expect((await transfer(fileId)).skipped).toContain(
    'Makine: Aynı satıra bağlı nakit kalemi zaten vardı; yenisi açılmadı.',
  );

  // Each call sends the first saved values plus the ones named, so leaving out stage puts the file
  // back to 'izleme', and decisionRef has to be repeated to stay.
  const resave = (version: number, values: object) =>
    owner.call('kos.dosyaKaydet', { ...opened, version, ...values });
  // The decision number alone raises the expected money from 'olasi' to 'kesin'; the item is
  // updated by followFile, without another transfer.
  await resave(1, { decisionRef: 'K-9' });
  expect(itemOf(support.id)?.probability).toBe('kesin');
  await resave(2, { decisionRef: 'K-9', stage: 'sonlandirildi' });
  expect(itemOf(support.id)?.status).toBe('iptal');
  expect((await transfer(fileId)).created).toBe(0);
  await resave(3, { decisionRef: 'K-9' });
  expect(itemOf(support.id)?.status).toBe('bekliyor');
  await setStatus('dosya', fileId, 4, 'arsiv');
  expect(itemOf(support.id)?.status).toBe('iptal');
  await setStatus('dosya', fileId, 5, 'aktif');
  expect(itemOf(support.id)?.status).toBe('bekliyor');
  // The line is at version 4 by now: created, linked by the transfer, unlinked by hand and linked
  // again. The file's saves changed its item but not the line itself.
  await setStatus('destek-satiri', support.id, 4, 'arsiv');
  expect(itemOf(support.id)?.status).toBe('iptal');
  await setStatus('destek-satiri', support.id, 5, 'aktif');
  expect(itemOf(support.id)?.status).toBe('bekliyor');

  const own = { id: support.id };
  // A refused save leaves the version as it was, so 6 is used three times: without payment data,
  // with a day that is still ahead, and after the clock has moved to that day.
  await expect(line(fileId, { ...own, version: 6, state: 'odendi' })).rejects.toThrow('ödeme tarihini girin');
  const paid = { paidMinor: 500_00, paidOn: '2026-05-06' };
  await expect(line(fileId, { ...own, version: 6, state: 'odendi', ...paid })).rejects.toThrow(
    'bugünden sonra',
  );
  core.setNow('2026-05-06T09:00:00.000Z');
  await line(fileId, { ...own, version: 6, state: 'odendi', ...paid });
  expect(itemOf(support.id)?.status).toBe('gerceklesti');
  // What was received goes back: the receipt stays, the refund is an item of its own.
  await line(fileId, { ...own, version: 7, state: 'iade_edilecek', ...paid });
  // Saving the refund cut the line from its booked receipt, so the transfer can open a second item
  // for the 500.00 to be given back.
  expect((await transfer(fileId)).created).toBe(1);
  expect(itemOf(support.id)).toMatchObject({ kind: 'odeme', amountMinor: 500_00, probability: 'kesin' });
  expect(
    listCashflowItems(db, { companyIds: [companyId] }).map(({ kind, status }) => [kind, status]),
  ).toEqual(
    expect.arrayContaining([
      ['tahsilat', 'gerceklesti'],
      ['odeme', 'bekliyor'],
    ]),
  );
});

// Each row holds the stage of the file, changes to the line, the decision number and what the
// record must say. Without a decision number the amount is only 'on_hesap'; a file that was ended
// or a line that was cancelled withdraws the support; a missing amount stays unknown.
test.each([
  ['odeme', {}, 'K-1', { decision: 'onaylandi', contractPhase: 'odeme', amountState: 'kesin' }],
  ['kapanis', {}, null, { decision: 'onaylandi', contractPhase: 'kapanis', amountState: 'on_hesap' }],
  ['sonlandirildi', {}, 'K-1', { decision: 'geri_alindi', contractPhase: 'yok' }],
  ['izleme', { state: 'iptal' }, 'K-1', { decision: 'geri_alindi' }],
  ['basvuru', { officialAmountMinor: null }, 'K-1', { decision: 'basvuru', amountState: 'bilinmiyor' }],
] as const)(
  'a line of a file at "%s" with %o gives its support record',
  async (stage, values, decisionRef, told) => {
    const { db, owner, companyId, file, line } = await kosgeb();
    const { id: fileId } = await file({ stage, decisionRef });
    const { id: lineId } = await line(fileId, { supportKind: 'geri_odemeli', ...values });
    const sync = () => owner.call('kos.destekKaydiEsitle', { companyId, lineId });
    const { supportId } = await sync();
    expect(findById({ db }, destekSupports, supportId)).toMatchObject({
      title: 'Pres hattı · Makine',
      benefitKind: 'geri_odemeli_destek',
      ...told,
    });
    // What a user adds to the record is kept.
    const support = { id: supportId, version: 1, periodFrom: '2026-01-01' };
    saveWithHistory(destekSupports, support, systemContext(db, TEST_TIME));
    // The period was written straight to the record, past the line. The second sync must update
    // that same record and leave the field alone, not make a new one.
    expect((await sync()).supportId).toBe(supportId);
    expect(findById({ db }, destekSupports, supportId)?.periodFrom).toBe('2026-01-01');
  },
);

test('records stand under their own file, and an archived file takes none', async () => {
  const { owner, companyId, file, line, setStatus, transfer } = await kosgeb();
  const [first, second] = [await file(), await file({ title: 'Fuar' })];
  const credit = { companyId, fileId: first.id, bankName: 'Ege Bank' };
  const saved = await owner.call('kos.krediKaydet', credit);
  const own = { id: saved.id, version: 1 };
  // The credit exists in the first file, so naming the second one is rejected although both belong
  // to the same company. A new line in the second file can't point to it either.
  await expect(owner.call('kos.krediKaydet', { ...credit, ...own, fileId: second.id })).rejects.toThrow(
    'Kredi bu dosyaya ait değil.',
  );
  await expect(line(second.id, { creditId: saved.id })).rejects.toThrow('Kredi bu dosyaya ait değil.');
  await expect(
    owner.call('kos.krediKaydet', { ...credit, ...own, bankStatus: 'kullandirildi' }),
  ).rejects.toThrow('bankanın tahsis ettiği tutarı girin');
  // Saving the credit didn't raise the version of the file, which is still 1; archiving makes it
  // 2, and archiving again is refused even with the right version.
  await setStatus('dosya', first.id, 1, 'arsiv');
  await expect(line(first.id)).rejects.toThrow('Arşivdeki dosyaya kayıt eklenemez.');
  await expect(transfer(first.id)).rejects.toThrow('Arşivdeki dosyaya kayıt eklenemez.');
  await expect(setStatus('dosya', first.id, 2, 'arsiv')).rejects.toThrow('zaten bu durumda');
});

test('a support that is late is an alert until it is settled', async () => {
  const { core, db, file, line } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme' });
  const late = await line(fileId, { dueOn: '2026-03-19' });
  const open = async () => {
    await core.yonetim.alerts.scan();
    return listUnresolvedAlerts(db, ['destek_dosyasi']).map(({ title }) => title);
  };
  expect(await open()).toEqual(['Pres hattı: Makine ödemesi gecikti (19.03.2026)']);
  // Cancelling settles the line, so the next scan finds no reason for the alert and it no longer
  // counts as unresolved.
  await line(fileId, { id: late.id, version: 1, state: 'iptal' });
  expect(await open()).toEqual([]);
});

test('what was refused or ended before any of it came is in no total of its file, and not late', async () => {
  const { core, db, owner, companyId, file, line, detail } = await kosgeb();
  const opened = await file({ stage: 'izleme', decisionRef: 'K-1' });
  const { id: fileId } = opened;
  const bank = { companyId, fileId, bankName: 'Ege Bank' };
  const credit = await owner.call('kos.krediKaydet', bank);
  await line(fileId, { dueOn: '2026-03-01' });
  await line(fileId, { creditId: credit.id, supportKind: 'faiz_kar_payi', dueOn: '2026-03-01' });
  // Three views of the same facts are counted together: totals by kind, late sentences in the
  // file's detail, and open alerts after a scan. They must agree at each step.
  const told = async () => {
    const { totals, attention } = await detail(fileId);
    await core.yonetim.alerts.scan();
    const late = attention.filter((text) => text.includes('gün geçti'));
    return [totals.length, late.length, listUnresolvedAlerts(db, ['destek_dosyasi']).length];
  };
  expect(await told()).toEqual([2, 2, 2]);
  // The refusal takes out the line tied to the credit and leaves the other one, which has no
  // credit. That one goes only when the file itself is rejected.
  await owner.call('kos.krediKaydet', { ...bank, id: credit.id, version: 1, bankStatus: 'reddedildi' });
  expect(await told()).toEqual([1, 1, 1]);
  await owner.call('kos.dosyaKaydet', { ...opened, version: 1, stage: 'reddedildi' });
  expect(await told()).toEqual([0, 0, 0]);
  // Of 800, 300 came before.
  await line(fileId, { paidMinor: 300_00, paidOn: '2026-01-05' });
  // The missing 500 will not come any more from a rejected file, so the official total is the 300
  // that was paid and not the 800 on the line.
  expect((await detail(fileId)).totals).toMatchObject([
    { official: { value: '300' }, paid: { value: '300' } },
  ]);
});

test('a support counts as paid while its item of the cash plan is booked, and is open again after that', async () => {
  const { core, db, owner, companyId, file, line, transfer, detail, itemOf } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme' });
  const late = await line(fileId, { dueOn: '2026-03-19' });
  await transfer(fileId);
  // Booking goes through the cash item alone; the line isn't saved. Id and version are read
  // afresh, since each booking changes the item.
  const book = async (status: 'gerceklesti' | 'bekliyor') => {
    const { id = '', version = 0 } = itemOf(late.id) ?? {};
    const settledOn = status === 'gerceklesti' ? '2026-03-20' : undefined;
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status, settledOn, reason });
    await core.yonetim.alerts.scan();
    return {
      alerts: listUnresolvedAlerts(db, ['destek_dosyasi']).length,
      line: (await detail(fileId)).supports[0]?.line,
    };
  };
  const paid = await book('gerceklesti');
  expect(paid).toMatchObject({
    alerts: 0,
    line: { state: 'odendi', paidMinor: 800_00, paidOn: '2026-03-20' },
  });
  // A correction of something else sends the payment back as it was shown.
  await line(fileId, { ...paid.line, element: 'Pres' });
  // The save above carried the shown payment, yet the stored payment fields were left as they
  // were. Had the payment been stored with the new element, the line would stay paid after the
  // booking was undone.
  expect(await book('bekliyor')).toMatchObject({
    alerts: 1,
    line: { element: 'Pres', state: 'beklenen', paidMinor: null, paidOn: null },
  });
});

test('of a support paid in part only the rest is still to come', async () => {
  const { owner, companyId, file, line, transfer, detail, itemOf } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme' });
  const { id } = await line(fileId);
  await transfer(fileId);
  await line(fileId, { id, version: 2, paidMinor: 300_00 });
  const item = itemOf(id);
  // The item shrinks from 800.00 to the 500.00 still awaited, because the line stays open with
  // 300.00 paid.
  expect(item).toMatchObject({ amountMinor: 500_00, status: 'bekliyor' });
  const { id: itemId = '', version = 0 } = item ?? {};
  const booked = {
    companyId,
    id: itemId,
    version,
    status: 'gerceklesti',
    settledOn: '2026-03-20',
    reason,
  } as const;
  await owner.call('cashflowItems.setStatus', booked);
  // Booking the item adds its 500.00 to the 300.00 already on the line; the shown sum is 800.00,
  // not the item's amount alone.
  expect((await detail(fileId)).supports[0]?.line).toMatchObject({ state: 'odendi', paidMinor: 800_00 });
});

test('the rest of a support that was closed with a part of its money is missed until somebody says what becomes of it', async () => {
  const { file, line, detail } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme', decisionRef: 'K-1' });
  const { id } = await line(fileId);
  const part = { state: 'odendi', paidMinor: 300_00, paidOn: '2026-03-02' } as const;
  // Each call saves over the one before, so the versions run 1, 2, 3. The fields of part are sent
  // each time and values can override them, which is how the second call reopens the line.
  const missed = async (version: number, values: Parameters<typeof line>[1]) => {
    await line(fileId, { id, version, ...part, ...values });
    return (await detail(fileId)).attention.filter((text) => text.includes('500,00 ₺ kısmı ne ödenmiş'))
      .length;
  };
  // 800 decided less 300 paid leaves 500 to explain. Setting the line back to expected explains
  // it, and so does lowering the decided amount to 300, which leaves a rest of zero.
  expect([
    await missed(1, {}),
    await missed(2, { state: 'beklenen' }),
    await missed(3, { officialAmountMinor: 300_00 }),
  ]).toEqual([1, 0, 0]);
});

test('a support that was cancelled or ended with its file is named until its general record is withdrawn too', async () => {
  const { owner, companyId, file, line, detail } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme', decisionRef: 'K-1' });
  const { id: lineId } = await line(fileId);
  const sync = () => owner.call('kos.destekKaydiEsitle', { companyId, lineId });
  await sync();
  // The sync wrote the record's id on the line and so raised it to version 2.
  await line(fileId, { id: lineId, version: 2, state: 'iptal' });
  const withdrawn = [expect.stringContaining('dosyada "geri alındı"')];
  expect((await detail(fileId)).attention).toEqual(withdrawn);
  await sync();
  expect((await detail(fileId)).attention).toEqual([]);

  // Saving without a state makes the line expected again, and the sync brings the record back in
  // step. This time the file ends while the line itself stays untouched, and the same difference
  // must be named.
  await line(fileId, { id: lineId, version: 3 });
  await sync();
  await file({ id: fileId, version: 1, stage: 'sonlandirildi', decisionRef: 'K-1' });
  expect((await detail(fileId)).attention).toEqual(withdrawn);
});

test('the first record of an approved support marks the calculations that were made without it', async () => {
  const { core, owner, companyId, file, line } = await kosgeb();
  insertCalcSnapshot(systemContext(core.database.db, TEST_TIME), {
    sourceTable: 'calculations',
    sourceId: 'hesap',
    companyId,
    calcKind: 'kurumlar',
    asOf: '2025-12-31',
    engineVersion: '1',
    inputJson: '{}',
    documentLinksJson: '[]',
    parameterRefsJson: '[]',
    resultJson: '{}',
    resultHash: '',
    diffJson: null,
    reason: '',
  });
  const sync = async (stage: 'basvuru' | 'izleme') => {
    const { id: fileId } = await file({ stage, title: stage, decisionRef: 'K-1' });
    await owner.call('kos.destekKaydiEsitle', { companyId, lineId: (await line(fileId)).id });
    return (await owner.call('destek.destekler', { companyId })).impacts.length;
  };
  // The file in application comes first and must leave the snapshot unmarked, although it has a
  // decision number too; only the line of the file at 'izleme' makes the saved calculation count
  // as affected.
  expect([await sync('basvuru'), await sync('izleme')]).toEqual([0, 1]);
});

test('a support’s record is what was paid of it, less what goes back, and counts while its file does', async () => {
  const { owner, companyId, file, line, detail, setStatus, transfer, itemOf } = await kosgeb();
  const opened = await file({ stage: 'basvuru' });
  const { id: fileId } = opened;
  const lira = (amount: number) => amount * 100;
  const grant = await line(fileId, { officialAmountMinor: lira(900_000) });
  const sync = () => owner.call('kos.destekKaydiEsitle', { companyId, lineId: grant.id });
  await sync();
  await owner.call('kos.dosyaKaydet', { ...opened, stage: 'odeme', decisionRef: 'K-1' });
  // The current version is looked up before each save, because a sync or an earlier save may have
  // raised it.
  const pay = async (values: Parameters<typeof line>[1]) => {
    const known = (await detail(fileId)).supports.find((support) => support.line.id === grant.id)?.line;
    return line(fileId, { id: grant.id, version: known?.version, ...values });
  };
  const total = async () =>
    (await owner.call('destek.destekler', { companyId })).summary.benefitTotal?.value ?? null;
  const differs = async () =>
    (await detail(fileId)).attention.find((text) => text.includes('destek kaydında'));
  // The record goes from the 900,000 asked for to the 600,000 decided and then to the 450,000
  // paid; once the line is paid, the paid amount is what counts.
  const steps = [
    [{ officialAmountMinor: lira(600_000) }, 600_000],
    [
      {
        officialAmountMinor: lira(600_000),
        state: 'odendi',
        paidMinor: lira(450_000),
        paidOn: '2026-03-01',
      },
      450_000,
    ],
  ] as const;
  for (const [values, amount] of steps) {
    await pay(values);
    // The sentence appears between the save of the line and the sync, and names the file's amount:
    // 600,000 / 1,000 gives the text 600.000,00.
    expect(await differs()).toContain(`dosyada "onaylandı, ${amount / 1_000}.000,00 ₺"`);
    expect(await sync()).toMatchObject({ amountMinor: lira(amount), amountState: 'kesin' });
    expect([await differs(), await total()]).toEqual([undefined, String(amount)]);
  }

  const back = { element: 'Kısmi iade', returnsLineId: grant.id, officialAmountMinor: lira(150_000) };
  const refund = await line(fileId, back);
  await transfer(fileId);
  expect(itemOf(refund.id)).toMatchObject({ kind: 'odeme', amountMinor: lira(150_000) });
  // The refund line carries 150,000 of its own, but the file's official total stays at 600,000,
  // since a return is no support.
  expect((await detail(fileId)).totals).toMatchObject([{ official: { value: '600000' } }]);
  await expect(owner.call('kos.destekKaydiEsitle', { companyId, lineId: refund.id })).rejects.toThrow(
    'destek kaydı olmaz',
  );
  // 450,000 paid less the 150,000 to be returned leaves 300,000, although the refund is only
  // planned.
  expect((await sync()).amountMinor).toBe(lira(300_000));
  // Archiving the file takes the support out of the company's total altogether: the result is
  // null, not zero.
  await setStatus('dosya', fileId, 2, 'arsiv');
  expect(await total()).toBeNull();
});

test('a repayable support asks for its instalments until they make up what was paid', async () => {
  const { owner, companyId, file, line, detail, transfer, itemOf } = await kosgeb();
  const { id: fileId } = await file({ stage: 'odeme', decisionRef: 'K-1' });
  const paid = { officialAmountMinor: 900_000_00, paidMinor: 900_000_00, paidOn: '2026-03-02' };
  const loan = await line(fileId, { supportKind: 'geri_odemeli', state: 'odendi', ...paid });
  await owner.call('kos.destekKaydiEsitle', { companyId, lineId: loan.id });
  const asked = async () => (await detail(fileId)).next.find((step) => step.includes('taksit'));
  // An instalment is a line that returns money of the loan. The open amount falls from 900,000 to
  // 400,000 after the first and to nothing after the second, when the step disappears.
  const instalment = (officialAmountMinor: number, dueOn: string) =>
    line(fileId, { element: `Taksit ${dueOn}`, returnsLineId: loan.id, officialAmountMinor, dueOn });
  expect(await asked()).toContain('900.000,00 ₺');
  await instalment(500_000_00, '2027-06-15');
  expect(await asked()).toContain('400.000,00 ₺');
  const last = await instalment(400_000_00, '2028-06-15');
  // Of an instalment paid in part the rest is still to go.
  await line(fileId, { ...last, paidMinor: 150_000_00 });
  expect(await asked()).toBeUndefined();
  expect(await transfer(fileId)).toEqual({ created: 2, skipped: [] });
  // The plan holds 400,000 - 150,000 = 250,000 for the last instalment. The part already sent
  // doesn't reopen the question of instalments, since the line still covers 400,000.
  expect(itemOf(last.id)).toMatchObject({ kind: 'odeme', amountMinor: 250_000_00, dueDate: '2028-06-15' });
  expect(await detail(fileId)).toMatchObject({
    totals: [{ official: { value: '900000' }, paid: { value: '900000' } }],
    attention: [],
  });
  expect(await asked()).toBeUndefined();
});

test('a term’s limit is kept over all files of a company, and an application’s last day is announced', async () => {
  const { core, db, owner, file, line, detail } = await kosgeb();
  const { id: programId } = await owner.call('destek.programKaydet', {
    code: 'KG',
    name: 'Gelişim',
    institution: 'KOSGEB',
  });
  // This version ends on 19 March, a day before the clock, which lets an application dated 20
  // March fall outside it.
  const { id: versionId } = await owner.call('destek.surumKaydet', {
    programId,
    versionLabel: '2026',
    effectiveTo: '2026-03-19',
    callNo: '1',
    officialUrl: 'https://example.org',
    documentVersion: '1',
    documentHash: 'ab'.repeat(32),
    checkedOn: '2026-01-10',
    verification: 'dogrulandi',
  });
  await owner.call('destekKatalog.ekKaydet', {
    target: 'kosul',
    versionId,
    sourceRef: 'Yönerge md. 4',
    verification: 'dogrulandi',
    element: 'Makine',
    supportKind: 'geri_odemesiz',
    capMinor: 500_000_00,
  });
  const { id: callId } = await owner.call('destek.cagriKaydet', {
    programId,
    versionId,
    title: 'Çağrı',
    callStatus: 'acik',
  });
  await owner.call('destekKatalog.ekKaydet', {
    target: 'son-tarih',
    callId,
    kind: 'basvuru',
    dueOn: '2026-03-22',
  });
  const program = { programId, versionId, callId };
  const [first, second] = [await file(program), await file({ ...program, title: 'Fuar' })];
  await line(first.id, { officialAmountMinor: 400_000_00 });
  const other = await line(second.id, { officialAmountMinor: 350_000_00 });
  // The files hold 400,000 and 350,000, together 750,000 against a limit of 500,000, so 250,000 is
  // over. The excess shows on the first file, and cancelling the line of the second one clears it.
  const over = async () =>
    (await detail(first.id)).attention.filter((text) => text.includes('250.000,00 ₺ sınırı aşıyor'));
  expect(await over()).toHaveLength(1);
  await line(second.id, { id: other.id, version: 1, state: 'iptal' });
  expect(await over()).toEqual([]);

  const announced = async () => {
    await core.yonetim.alerts.scan();
    return listUnresolvedAlerts(db, ['destek_dosyasi']).map(({ title }) => title);
  };
  const own = { ...program, id: second.id, version: 1, title: 'Fuar' };
  expect((await announced()).toSorted()).toEqual([
    'Fuar: Başvuru için son tarih 22.03.2026',
    'Pres hattı: Başvuru için son tarih 22.03.2026',
  ]);
  await file({ ...own, appliedOn: '2026-03-20' });
  expect(await announced()).toHaveLength(1);
  const ended = expect.stringContaining('"2026" sürümü başvuru gününde (20.03.2026) yürürlükte değildi');
  expect((await detail(second.id)).attention).toContainEqual(ended);

  // A call without deadlines of its own takes applications until it closes.
  const next = { programId, title: 'İkinci çağrı', callStatus: 'acik', closesOn: '2026-03-31' } as const;
  const { id: nextId } = await owner.call('destek.cagriKaydet', next);
  const applying = { programId, callId: nextId, title: 'Depo' };
  const { id: openId } = await file(applying);
  expect(await announced()).toContain('Depo: Başvuru için son tarih 31.03.2026');
  const sent = await file({ ...applying, appliedOn: '2026-03-31' });
  const late = await file({ ...applying, appliedOn: '2026-04-01' });
  // Three files tell the cases apart two days after the close: not applied, applied on the last
  // day, and applied one day late. Only the one sent in time draws no warning about the call.
  core.setNow('2026-04-02T09:00:00.000Z');
  const warned = async (id: string) => (await detail(id)).attention.join();
  expect(await warned(openId)).toContain('başvuruya açık görünmüyor');
  expect(await warned(sent.id)).not.toContain('başvuruya açık');
  expect(await warned(late.id)).toContain('son tarih 31.03.2026 idi');
});

test('a support for a credit that the bank refuses is neither expected nor counted', async () => {
  const { owner, companyId, file, line, transfer, detail, itemOf } = await kosgeb();
  const { id: fileId } = await file({ stage: 'izleme', decisionRef: 'K-9' });
  const credit = await owner.call('kos.krediKaydet', { companyId, fileId, bankName: 'Ege Bank' });
  const interest = await line(fileId, { element: 'Faiz', supportKind: 'faiz_kar_payi', creditId: credit.id });
  const sync = () => owner.call('kos.destekKaydiEsitle', { companyId, lineId: interest.id });
  const total = async () => (await owner.call('destek.destekler', { companyId })).summary.benefitTotal?.value;
  await transfer(fileId);
  await sync();
  expect([itemOf(interest.id)?.status, await total()]).toEqual(['bekliyor', '800']);

  const refused = await owner.call('kos.krediKaydet', { ...credit, bankStatus: 'reddedildi' });
  // The line wasn't saved here. The item changed because saveCredit follows the lines of the file
  // whenever a credit is saved.
  expect(itemOf(interest.id)?.status).toBe('iptal');
  // The support record doesn't follow by itself; the difference is named until the sync withdraws
  // it from the total.
  expect((await detail(fileId)).attention).toContainEqual(expect.stringContaining('destek kaydında'));
  await sync();
  expect(await total()).toBeUndefined();
  await owner.call('kos.krediKaydet', { ...refused, bankStatus: 'bekliyor' });
  // Taking the refusal back opens the item again, so no new transfer is needed.
  expect(itemOf(interest.id)?.status).toBe('bekliyor');
});
