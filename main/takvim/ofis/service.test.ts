/*
 * Drives the office's records through the calls that its screens use and compares what lists,
 * summaries, alerts and the cash plan say afterwards. Many cases start from office(), a company
 * with two VAT returns, or from soleTrader(), a person who owes income tax in halves. They set the
 * clock, save returns, slips and payments, and read the views again. The clock has to be set
 * before a record is made where its day of entry matters, and each later save needs the version
 * that the last one left. Fields ending in Minor hold kuruş; summary values are text in lira.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { OfisTarget } from '#shared/takvim/ofis/vocabulary.ts';
import { OFIS_REPORT_CODE } from '#shared/takvim/ofis/vocabulary.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { companyProfile, users } from '../../db/schema/index.ts';
import { insertTaxCalendarRows } from '../../db/stores/takvim/tax-calendar.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME, testCore, testFolder } from '../../testing/test-core.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { reportText } from '../../testing/test-reports.ts';
import { scanTaxCalendarAlerts } from '../calendar/alerts.ts';
import { storeCalendarRows } from '../calendar/gib.ts';

/**
 * The common start: on 20 March 2026 the company Ada is a client from 1 February to 15 April. One
 * user is both responsible and reviewer, so no issue about missing people gets in the way. Dates
 * in the cases below are chosen against this clock and this engagement; moving either shifts what
 * is late, offered or left out.
 */
async function office() {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'LTD',
  });
  const people = { responsibleUserId: owner.user.id, reviewerUserId: owner.user.id };
  const client = await owner.call('ofis.mukellefKaydet', {
    companyId,
    ...people,
    startedOn: '2026-02-01',
    endedOn: '2026-04-15',
  });
  // Spread into the saves below, which need the company and the client together.
  const of = { companyId, clientId: client.id };
  // The company is a limited one, so the income tax brings it no work: what the calendar offers
  // are its two VAT days. The tax stands here to show that it isn't offered.
  for (const taxType of ['Katma Değer Vergisi', 'Gelir vergisi']) {
    const { id, version } = await owner.call('ofis.yukumlulukKaydet', { ...of, taxType });
    // It is no repeat of itself.
    await owner.call('ofis.yukumlulukKaydet', { ...of, taxType, id, version, note: 'Düzeltildi' });
  }
  // Without from the view uses its own range; an earlier day is given where work that fell due
  // before 20 March should be offered or where finished work should be listed.
  const view = (from?: string) => owner.call('ofis.donemIsleri', { from });
  // Takes any record with an id and a version. A caller that changes the same record twice has to
  // pass the raised version itself, as the case about archiving does.
  const setStatus = (
    target: OfisTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv',
  ) => owner.call('ofis.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  // Opens work for whatever is offered since January and hands back the first two. The names tell
  // roughly when the returns fall due, not their period: february is January's VAT, whose day
  // moved from Saturday 28 February to 2 March, and march is February's VAT, due on 30 March. On
  // 20 March the first is therefore already late and the second still ahead.
  const createWork = async () => {
    const [february, march] = (
      await owner.call('ofis.takvimdenIsOlustur', { items: (await view('2026-01-01')).candidates })
    ).items;
    // Stops here if the calendar offers less than two, so that later lines need no check for
    // undefined and a failure points at its cause.
    if (!february || !march) throw new Error('İki iş bekleniyordu.');
    return { february, march };
  };
  return { core, owner, client, of, view, setStatus, createWork };
}

// Guards the rule that a calendar day leads to one work item at most, even after that item was
// archived or when an old list of candidates is sent again.
test("the calendar offers a client's own taxes within the engagement, each once", async () => {
  const { owner, of, view, setStatus, createWork } = await office();
  // "kdv" is taken for the tax that is on record under its full name, so a second obligation under
  // the short name is refused.
  await expect(owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'kdv' })).rejects.toThrow('zaten var');
  // The list is kept although it goes stale: it is sent again at the end.
  const { candidates } = await view('2026-01-01');
  expect(candidates.map(({ dueDate }) => dueDate)).toEqual(['2026-03-02', '2026-03-30']);

  const { february } = await createWork();
  // The archived item still holds its calendar day. If it did not, putting away a mistaken item
  // would bring the candidate back at once.
  await setStatus('is', february, 'arsiv');
  expect((await view('2026-01-01')).candidates).toEqual([]);
  // Both candidates of the stale list are skipped without an error, as one of them has active work
  // and the other archived work.
  expect(await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).toMatchObject({
    created: 0,
    skipped: 2,
  });
});

// Once the company is closed it gets no candidates, but the VAT due on 30 March still has to be
// filed by somebody. The view therefore moves it from the candidates to the notes, where it stays.
test('a closed company’s last returns are named until they are filed, though no work can be opened for them', async () => {
  const { core, owner, of, view } = await office();
  // Version 1 is that of the company as office() created it.
  const company = { id: of.companyId, version: 1, status: 'kapali', reason: 'Tasfiye bitti' } as const;
  await owner.call('companies.setStatus', company);
  const { candidates, leftOut } = await view();
  expect([candidates, leftOut]).toEqual([
    [],
    [expect.stringContaining('1 son günü daha var; ilki 30.03.2026')],
  ]);
  // Months later the same day is named still, now marked as late: the note doesn't lapse when the
  // day has passed.
  core.setNow('2026-07-01T09:00:00.000Z');
  expect((await view()).leftOut.join()).toContain('ilki 30.03.2026 (gecikti)');
});

// Work for October is opened, then nobody looks for two months. On 5 December the passed days of
// November and early December have no work, and without a note nobody would learn of them, since
// the default view offers days ahead.
test('a day that passed before anybody opened its work is named until somebody does', async () => {
  const core = await testCore({ now: '2025-10-02T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  // Two taxes, so that the note has to count: it speaks of two obligations and gives the earliest
  // day with its tax.
  for (const taxType of ['KDV', 'SGK primi'])
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  // Opens work for whatever is offered between two days, as a user would who accepts the whole
  // list.
  const open = async (from: string, to: string) =>
    owner.call('ofis.takvimdenIsOlustur', {
      items: (await owner.call('ofis.donemIsleri', { from, to })).candidates,
    });
  await open('2025-10-02', '2025-10-31');
  // The clock jumps past the days of 28 November and after, which now lie behind without work.
  core.setNow('2025-12-05T09:00:00.000Z');
  const leftOut = async () => (await owner.call('ofis.donemIsleri', {})).leftOut.join();
  expect(await leftOut()).toContain('2 yükümlülüğün işi hiç açılmamış (Ada); ilki 28.11.2025: KDV');
  // The range ends on the day before the new clock, so it covers exactly days that have passed.
  // Opening them empties the note.
  await open('2025-11-01', '2025-12-04');
  expect(await leftOut()).toBe('');
});

// The columns are the first day of the engagement, the day on which the client was recorded, the
// day on which his tax was recorded, and the first return that should be named. A start shortly
// before the entry counts, so 16 November leads to 28 November even when it was typed in on 30
// December. A start in 2019 doesn't: for it, as for a missing one, the day of entry decides and
// the first return is that of 29 December. A tax added later to a known client reaches back to
// nothing.
test.each([
  ['recorded on the day on which he came', '2025-11-16', '2025-11-16', '2025-11-16', '28.11.2025'],
  ['recorded some weeks later', '2025-11-16', '2025-12-30', '2025-12-30', '28.11.2025'],
  ['recorded without that day', null, '2025-12-01', '2025-12-01', '29.12.2025'],
  ['of the years before the program', '2019-01-01', '2025-12-01', '2025-12-01', '29.12.2025'],
  ['whose tax was added later', '2019-01-01', '2025-09-01', '2025-12-30', null],
])(
  'the first return of a client %s is named until somebody opens it',
  async (_, startedOn, entered, taxed, first) => {
    // The other client is recorded on 1 September, so the office is known to have used the program
    // for months before the new client comes.
    const core = await testCore({ now: '2025-09-01T09:00:00.000Z', seeded: true });
    const owner = await core.signedIn('sahip');
    const { id: other } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
    await owner.call('ofis.mukellefKaydet', { companyId: other });
    // The clock is moved before each of the next records, because the cases differ in nothing but
    // the days on which these are made.
    core.setNow(`${entered}T09:00:00.000Z`);
    const { id: companyId } = await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
    const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn });
    core.setNow(`${taxed}T09:00:00.000Z`);
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
    // By 10 January the returns of November and December have passed, while January's day still
    // lies ahead.
    core.setNow('2026-01-10T09:00:00.000Z');
    // Asked for the whole office and for the company alone, the view has to name the same first
    // return.
    for (const input of [{}, { companyId }]) {
      const { leftOut } = await owner.call('ofis.donemIsleri', input);
      const told = leftOut.find((note) => note.includes('hiç açılmamış'));
      // The other client has no tax on record, so the note about unopened work names just the new
      // one.
      if (first) expect(told).toContain(`(Yeni); ilki ${first}`);
      else expect(told).toBeUndefined();
    }
  },
);

// Without an obligation the calendar can't match anything to the client, and an empty list would
// look as if there were nothing to do. The client Ada, who has taxes, isn't part of the note.
test('a client without any tax on record is named where the calendar offers none of his work', async () => {
  const { owner, view } = await office();
  const { id: companyId } = await owner.call('companies.create', { code: 'TERZI', name: 'Terzi' });
  await owner.call('ofis.mukellefKaydet', { companyId });
  expect((await view()).leftOut).toEqual([expect.stringContaining('(Terzi)')]);
});

// The calendar's fixed days don't know a business year that ends in November. The two periods
// split 2025 at the liquidation: the first ends on 19 November, and the fourth month after that is
// March, so its corporate tax return is due by 31 March 2026, which lies within the engagement.
test('the return of a year that a liquidation ended is named until its work is opened', async () => {
  const { owner, of, view } = await office();
  const { companyId } = of;
  const days = { companyId, year: 2025, interimMonths: 12 };
  await owner.call('periods.create', { ...days, startDate: '2025-01-01', endDate: '2025-11-19' });
  await owner.call('periods.create', { ...days, startDate: '2025-11-20', endDate: '2025-12-31' });
  // As long as corporate tax isn't among the client's obligations, the short year isn't mentioned.
  expect((await view()).leftOut).toEqual([]);
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Kurumlar vergisi' });
  expect((await view()).leftOut).toEqual([expect.stringContaining('son günü 31.03.2026')]);
  // Work typed in by hand with that due day is enough to silence the note. It carries neither a
  // calendar id nor a tax, so day and client must do.
  await owner.call('ofis.isKaydet', { ...of, title: 'Kıst dönem beyannamesi', dueDate: '2026-03-31' });
  expect((await view()).leftOut).toEqual([]);
});

// Books that start on 1 November leave open whether the company is new or came from another
// office. The balances decide: results of earlier years, or money without any capital to explain
// it, show that it existed before, so October's VAT, due on 28 November, is owed. Capital that is
// still unpaid fits a new company. Each entry gives an account, its debit and its credit, and both
// sides agree, as in the last set with 500 + 400 against 400 + 500.
test.each<[string, string[], TestBalance[]]>([
  [
    'hold results of earlier years: he owes the month before',
    ['2025-11-28'],
    [
      ['100', '500'],
      ['500', '', '400'],
      ['570', '', '100'],
    ],
  ],
  [
    'lack what they opened with: he owes the month before',
    ['2025-11-28'],
    [
      ['100', '500'],
      ['600', '', '500'],
    ],
  ],
  [
    'have a capital that is still unpaid: he may be new',
    [],
    [
      ['100', '500'],
      ['500', '', '400'],
      ['501', '400'],
      ['600', '', '500'],
    ],
  ],
])('the first books of a client amid the year %s', async (_, owed, books) => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true, now: '2025-11-03T09:00:00.000Z' });
  const days = { startDate: '2025-11-01', endDate: '2025-12-31' };
  // Two months of books, from November to the end of the year; interimMonths has to agree with
  // these days and with the run below.
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 2, ...days });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  // Gives the offered days and the notes as one text. The range ends on 1 December so that
  // November's VAT, due late in December, stays out.
  const view = async () => {
    const { candidates, leftOut } = await owner.call('ofis.donemIsleri', { to: '2025-12-01' });
    return [candidates.map(({ dueDate }) => dueDate), leftOut.join()];
  };
  // Before any balances are known nothing is offered, and the note asks for the founding day
  // instead.
  expect(await view()).toEqual([[], expect.stringContaining('kuruluş tarihini')]);
  await run(2025, books, 2);
  // After the analysis the list of days alone is compared; the wording of the notes isn't part of
  // this case.
  expect((await view())[0]).toEqual(owed);
});

// Books from 1 October may belong to a company founded that day or to one that changed offices at
// the turn of a quarter. Until the founding day is known September's VAT, due on 28 October, is
// offered along with October's, and the note tells what to do if the company is new.
test('who began with a quarter is led to his founding day, which leaves out the returns before it', async () => {
  const { books, owner, companyId } = await testAnalyses({ seeded: true, now: '2025-10-06T09:00:00.000Z' });
  const days = { startDate: '2025-10-01', endDate: '2025-12-31' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 3, ...days });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const view = async () => {
    const { candidates, leftOut } = await owner.call('ofis.donemIsleri', { to: '2025-11-30' });
    return [candidates.map(({ dueDate }) => dueDate), leftOut.join()];
  };
  expect(await view()).toEqual([
    ['2025-10-28', '2025-11-28'],
    expect.stringContaining('yeni başladılarsa kuruluş tarihini'),
  ]);
  // September's return is opened before the founding day is known, to see what becomes of work
  // that turns out to be needless.
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2025-11-30' });
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates.slice(0, 1) });
  // The founding day is written straight to the store. From then on September lies before the
  // company's life, so its candidate and the note both vanish.
  saveWithHistory(companyProfile, { companyId, foundedOn: days.startDate }, books.repo);
  expect(await view()).toEqual([['2025-11-28'], '']);
  const { items } = await owner.call('ofis.donemIsleri', {});
  // The work that was already opened isn't removed. It gets an issue instead, which says when the
  // company began and that the item may be archived.
  expect(items.map(({ issues }) => issues.map(({ message }) => message))).toEqual([
    [expect.stringContaining('01.10.2025 gününde işe başladı; iş arşive alınabilir')],
  ]);
});

// Without books the first sign of the company is the office's own first day, 10 November 2026, so
// October lies before it. Three stages follow: nothing filed yet, a return for November, and a
// return for September. The first leaves the company's age open, the second makes October
// doubtful, the third proves that the company existed in October.
test('who came without books is led to his founding day, and his returns from before it are asked about once he has filed', async () => {
  const core = await testCore({ now: '2026-11-12T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-11-10' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates, leftOut } = await owner.call('ofis.donemIsleri', { to: '2026-11-30' });
  expect(leftOut).toEqual([expect.stringContaining('(Yeni)')]);
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  /** In the office's list and, in the same words, in the alerts. */
  const late = async () => {
    // Runs the alerts' scan on each call, since stored alerts would otherwise show the state
    // before the last return. October's alert is picked by the month in its title, and both
    // sources are brought to the same shape so that one pattern fits both.
    const { items } = await owner.call('ofis.donemIsleri', {});
    const issues = items.flatMap((one) => one.issues).filter(({ code }) => code === 'gecikmis_is');
    const repo = systemContext(core.database.db, '2026-12-30T09:00:00.000Z');
    scanTaxCalendarAlerts(repo, '2026-12-30');
    const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /Ekim/.test(title));
    // The office's issues come first, then the alerts, which is the order that inBoth expects with
    // its two equal entries.
    return [...issues, ...alerts.map(({ severity, body }) => ({ severity, message: body }))];
  };
  core.setNow('2026-12-30T09:00:00.000Z');
  const message = expect.stringContaining('kuruluş tarihini');
  const inBoth = (told: object) => [told, told];
  // Nothing shows yet that the client is new, so the late return counts as critical; the message
  // still points to the founding day.
  expect(await late()).toMatchObject(inBoth({ severity: 'kritik', message }));
  const filed = { companyId, kind: 'kdv1', status: 'verildi', filedAt: '2026-12-24' } as const;
  // Who files November but not October may well have begun in November: the same item sinks to a
  // warning.
  await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2026-11', totals: {} });
  expect(await late()).toMatchObject(inBoth({ severity: 'uyari', message }));
  // A return for September is older than October, so the doubt is gone. The item is critical again
  // and no longer speaks of the founding.
  await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2026-09', totals: {} });
  expect(await late()).toMatchObject(
    inBoth({ severity: 'kritik', message: expect.not.stringContaining('kuruluş') }),
  );
});

// The stored row has the tax, title and period of the calendar's own entry for February 2026 but
// falls on 2 April instead of 30 March. It has to replace that entry: two candidates, or work on
// the old day, would be wrong.
test('a deadline that the authority moved is offered and opened on its later day', async () => {
  const { core, owner, view } = await office();
  const [taxType, title] = ['Katma Değer Vergisi', 'Katma Değer Vergisinin Beyan ve Ödemesi'];
  const moved = {
    taxType,
    title,
    periodLabel: 'Şubat 2026 Dönemi',
    dueDate: '2026-04-02',
    source: 'GIB',
  } as const;
  // The row goes straight into the store, before any work exists. What happens to work that was
  // opened earlier is a case of its own below.
  insertTaxCalendarRows(core.database.db, [
    { ...moved, note: null, basis: null, fetchedAt: null, packageVersion: null },
  ]);
  // From 10 March on, January's VAT of 2 March stays out, so the moved day stands alone.
  const { candidates } = await view('2026-03-10');
  expect(candidates.map(({ dueDate }) => dueDate)).toEqual(['2026-04-02']);
  expect(await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).toMatchObject({
    items: [{ dueDate: '2026-04-02' }],
  });
  // The opened work also covers the original day, which would otherwise be offered next.
  expect((await view('2026-03-10')).candidates).toEqual([]);
});

// This duty has no entry in the calendar's own rules, so just the stored rows can tell that the
// second is a postponement of the first: tax, title and period agree and the day differs. Both
// days lie before 15 April, when the engagement ends, so neither drops out for that reason.
test('a duty that only the authority lists is offered once, on the day to which it was put off', async () => {
  const { core, owner, of, view } = await office();
  const taxType = 'Vergi Usul Kanunu';
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType });
  const row = { taxType, title: 'Elektronik Defter Beratları', periodLabel: 'Aralık 2025 Dönemi' };
  const rest = { source: 'GIB', note: 'Aylık', basis: 'GİB', packageVersion: null } as const;
  // Two separate fetches, the second on a later date. Offered is what the later one says, 14
  // April.
  for (const dueDate of ['2026-04-10', '2026-04-14'])
    storeCalendarRows(systemContext(core.database.db, TEST_TIME), [
      { ...row, ...rest, dueDate, fetchedAt: dueDate },
    ]);
  // Filtered by title, because the VAT of 30 March is a candidate as well.
  const offered = (await view()).candidates.filter(({ title }) => title === row.title);
  expect(offered.map(({ dueDate }) => dueDate)).toEqual(['2026-04-14']);
});

// Follows one item through a change that comes from outside: the work, the task made of it and the
// later checks must all go by the new day, 24 March, instead of 2 March.
test('work from the calendar follows a deadline that the authority moves later, and so does its task', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { taxType, title, periodLabel } = february;
  // The task copies the day when it is made and is tied to the work by its source key; without
  // that tie it would keep 2 March.
  await owner.call('gorev.donustur', {
    companyId: of.companyId,
    kaynak: 'ofis-is',
    kaynakAnahtari: `ofis:${february.id}`,
    baslik: title,
    vade: february.dueDate,
    kaynakBaglantisi: '/ofis/donem-isleri',
  });
  // Same tax, title and period as the work, so that the row is recognized as its deadline. The
  // empty texts satisfy the types for fields that may be null.
  storeCalendarRows(systemContext(core.database.db, TEST_TIME), [
    {
      taxType: taxType ?? '',
      title,
      periodLabel: periodLabel ?? '',
      dueDate: '2026-03-24',
      source: 'GIB',
      note: null,
      basis: 'Sirküler',
      fetchedAt: null,
      packageVersion: null,
    },
  ]);
  // Read before the office's view, so the task must have been moved by storing the rows and not by
  // somebody opening the list.
  expect((await owner.call('gorev.liste', {})).items.map(({ dueDate }) => dueDate)).toEqual(['2026-03-24']);
  const item = async () => (await view()).items.find(({ id }) => id === february.id);
  const moved = await item();
  // On 20 March the new day is near but not past, so the item leaves "late"; the authority's basis
  // is kept beside the day.
  expect(moved).toMatchObject({ phase: 'yaklasiyor', work: { dueDate: '2026-03-24', dueBasis: 'Sirküler' } });
  // Sent on 19 March: after the old day, before the new one. A message about a late filing would
  // show that the old day was still in use.
  const filing = { state: 'gonderildi', sentOn: '2026-03-19', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...of, ...filing, workItemId: february.id });
  expect((await item())?.issues.map(({ message }) => message).join()).not.toContain('vadeden');
  // The form sends the day back as it was shown.
  const { version = 0 } = (await item())?.work ?? {};
  // Due days of calendar work can't be changed by hand. The moved day is sent back unchanged here,
  // so the save must compare it with the moved day and not with the original, or every edit of the
  // note would be refused.
  if (moved) await owner.call('ofis.isKaydet', { ...moved.work, version, note: 'Süre uzadı' });
});

// Two ways in which a responsible person falls away: the account is closed, or the right to see
// the client is gone. Both must have the same effect on work that exists and on work that is
// opened afterwards.
test.each([
  ['whose account was closed', { status: 'kapali' }],
  ['who no longer sees the client', { allCompanies: false }],
] as const)('%s is nobody: his work says so, and he gets no new one', async (_, change) => {
  const { core, owner, client, view } = await office();
  const { user } = await core.signedIn('yonetici', { allCompanies: true });
  // The client goes to the second user before the first item is opened, so that item gets him as
  // its assignee.
  await owner.call('ofis.mukellefKaydet', { ...client, responsibleUserId: user.id });
  const { candidates } = await view('2026-01-01');
  const open = (items: typeof candidates) => owner.call('ofis.takvimdenIsOlustur', { items });
  // Just one of the two candidates is opened now; the other waits until the user has dropped out.
  await open(candidates.slice(0, 1));
  const { db } = core.database;
  const version = getUser(db, user.id)?.version ?? 0;
  // Changed in the store directly, so nothing hands his work on by the way.
  saveWithHistory(users, { id: user.id, version, ...change }, systemContext(db, TEST_TIME));
  // The first candidate is skipped because its work exists, and the second is created without an
  // assignee.
  expect((await open(candidates)).items.map(({ assigneeUserId }) => assigneeUserId)).toEqual([null]);
  const { items } = await view();
  // Both items ask for somebody: one because its assignee no longer counts, one because it has
  // none.
  expect(items.map(({ issues }) => issues.some(({ code }) => code === 'sorumlu_yok'))).toEqual([true, true]);

  // The client is read again for its version, which the save above has raised.
  const { version: seen } = (await owner.call('ofis.portfoy', {})).rows[0]?.client ?? client;
  await owner.call('ofis.mukellefKaydet', { ...client, version: seen, responsibleUserId: owner.user.id });
  // A new responsible person takes over the item of the former one. Both sides are sorted since
  // the order of the works doesn't matter here.
  const heirs = (await view()).items.map(({ work }) => work.assigneeUserId);
  // What never was anybody's still waits for somebody.
  expect(heirs.sort()).toEqual([null, owner.user.id].sort());
});

// An empty list can mean two things, and the headline has to say which: the chosen company isn't a
// client while others are, or there are no clients at all that the user can see.
test('a chosen company outside the portfolio is told from an empty portfolio', async () => {
  const { core, owner } = await office();
  const { id: companyId } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // The four screens share the rule, so each is asked with the same company.
  const screens = ['ofis.portfoy', 'ofis.donemIsleri', 'ofis.belgeIsteme', 'ofis.sozlesmeAlacak'] as const;
  for (const screen of screens)
    expect((await owner.call(screen, { companyId })).headline).toBe('Seçili şirket portföyde değil.');
  // This user sees Bora alone, which isn't a client. For him the portfolio is empty, although the
  // office has Ada.
  const ofBora = await core.signedIn('yonetici', { companyIds: [companyId] });
  expect((await ofBora.call('ofis.portfoy', { companyId })).headline).toContain('henüz mükellef yok');
  // Without a chosen company the report must not claim to cover the whole office when the user
  // sees but a part.
  expect(await reportText(ofBora, OFIS_REPORT_CODE, {})).toContain('Yetkili olduğunuz şirketler');
});

// A long path through one client's two items. It checks after each step that the summary, the
// report, the evaluation, the tasks, the tax calendar and the cash figures move together.
test('the summary follows a work item from overdue to filed and paid', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february, march } = await createWork();
  // January's VAT was due on 2 March and is late on 20 March, February's is still ahead: one
  // overdue and none completed.
  expect(await view()).toMatchObject({
    summary: { overdue: { value: '1' }, completion: { value: '0' } },
    headline: expect.stringContaining('1 kritik'),
  });
  // Open, overdue and completed.
  expect(await reportText(owner, OFIS_REPORT_CODE, {})).toContain('Katma Değer Vergisi 2 1 0');
  const { degerlendirme } = await owner.call('degerlendirme.getir', { code: OFIS_REPORT_CODE, params: {} });
  const late = { rota: '/ofis/donem-isleri', satir: february.id };
  // The first finding and the first step both have to lead to the late item itself, not merely to
  // its page.
  expect([degerlendirme?.dikkat[0]?.hedef, degerlendirme?.yol[0]?.hedef]).toMatchObject([late, late]);

  // Work that came from the calendar takes its day from there, so a day typed by hand is refused.
  await expect(owner.call('ofis.isKaydet', { ...february, dueDate: '2026-04-01' })).rejects.toThrow(
    'vadesi değiştirilemez',
  );
  // Counts the late tasks; the task made next copies the day of 2 March and is late at once.
  const lateTasks = async () => (await owner.call('gorev.liste', {})).counts.gecikmis;
  await owner.call('gorev.donustur', {
    companyId: of.companyId,
    kaynak: 'ofis-is',
    kaynakAnahtari: `ofis:${february.id}`,
    baslik: february.title,
    vade: february.dueDate,
    kaynakBaglantisi: '/ofis/donem-isleri',
  });
  expect(await lateTasks()).toBe(1);
  // The new title is ignored, since it comes from the calendar as the day does. The completion is
  // dated 20 March, the day of the save, although the check was on 27 February.
  const done = await owner.call('ofis.isKaydet', {
    ...february,
    title: 'Başka ad',
    stage: 'tamamlandi',
    checkedOn: '2026-02-27',
  });
  expect(done).toMatchObject({ title: february.title, completedOn: '2026-03-20' });
  // Completing the work ends its task: it no longer counts as late and says why.
  expect(await lateTasks()).toBe(0);
  expect((await owner.call('gorev.liste', {})).items).toMatchObject([{ detail: 'İşi sona erdi' }]);
  const { companyId } = of;
  // The company's own return for February belongs to the second item alone. The first, which is
  // for January, must stay without a declared day.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-02',
    status: 'verildi',
    filedAt: '2026-03-18',
    source: 'elle',
    totals: { matrahMinor: 1_00 },
  });
  expect((await view()).items.map(({ declaredOn }) => declaredOn)).toEqual([null, '2026-03-18']);
  const sent = { ...of, state: 'gonderildi', sentOn: '2026-02-27', officialRef: 'T-1' } as const;
  // This slip says 910.50 lira; the next filing has no amount. The pending tax is therefore 910.5
  // and marked as partial, because one sum isn't known.
  const filing = await owner.call('ofis.beyanKaydet', { ...sent, workItemId: done.id, accrualMinor: 91_050 });
  const second = await owner.call('ofis.beyanKaydet', { ...sent, workItemId: march.id });
  expect((await view()).summary.pendingTax).toMatchObject({ value: '910.5', status: 'kismi' });
  const { items } = await owner.call('uyum.takvim', { year: 2026 });
  // The tax calendar recognizes both filings through the works' calendar ids.
  expect(items.filter(({ filed }) => filed.length).map(({ id }) => id)).toEqual([
    done.calendarId,
    march.calendarId,
  ]);
  // Recording a sent return moves open work on to its check, while work that is completed keeps
  // its stage.
  expect((await view()).items.map(({ work }) => work.stage)).toEqual(['tamamlandi', 'kontrolde']);

  // Months later the unpaid one is still listed; once it is paid it only counts.
  core.setNow('2026-09-01T09:00:00.000Z');
  // Neither is dropped for its age: one has an unpaid slip and the other an unknown one.
  expect((await view()).items).toHaveLength(2);
  // With the 910.50 paid nothing is left to do for the first item. It leaves the default list but
  // still counts in the completion, one of two.
  await owner.call('ofis.beyanKaydet', {
    ...filing,
    state: 'odendi',
    paidOn: '2026-02-28',
    paidMinor: 91_050,
    evidenceRef: 'Dekont',
  });
  expect(await view()).toMatchObject({
    items: [{ id: march.id }],
    summary: { completion: { value: '0.5' } },
  });
  // Nothing tells that its tax is unpaid.
  expect((await view()).summary.overdue.value).toBe('0');
  // A slip of zero settles the question of the amount. What remains for the item is its check,
  // which is the next step that is named.
  await owner.call('ofis.beyanKaydet', { ...second, accrualMinor: 0 });
  expect((await view()).next).toEqual(['1 iş kontrol bekliyor.']);
});

// After the due day an unpaid tax may be late, or its payment just may not have been recorded yet.
// A bank statement that was loaded after the day and doesn't show the payment makes the
// difference. The two rows differ in nothing but the day of loading, 25 March or 3 April.
test.each([
  ['nothing shows their day yet', '2026-03-25', null],
  ['a statement shows their day without them', '2026-04-03', 'gecikmis'],
])('the tax of a return that was sent and a premium, where %s', async (_, loadedOn, phase) => {
  const { core, owner, of, view, createWork } = await office();
  const { companyId } = of;
  const { march } = await createWork();
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'SGK primi' });
  // Called a second time for the premiums. The VAT days already have work, so the two new items
  // that createWork demands are both premiums.
  await createWork();
  const sent = { state: 'gonderildi', sentOn: '2026-03-20', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...of, ...sent, workItemId: march.id, accrualMinor: 91_050 });
  // The clock stands at the loading day while the statement is read in.
  core.setNow(`${loadedOn}T09:00:00.000Z`);
  const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  // The file is the same in both rows, and its lines are far from the slip of 910.50, so none of
  // them can pass for the payment.
  pickLines(core, ['Tarih;Açıklama;Tutar', '02.03.2026;HAVALE;5', '24.03.2026;HAVALE;10']);
  const picked = await owner.call('statementImport.open', {});
  // The call gives a token just when a file was picked; otherwise the empty text lets the next
  // call fail.
  const token = picked.status === 'ok' ? picked.token : '';
  await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  // Both rows are judged on 3 April, after the two days at the end of March. From 21 March on the
  // list holds the VAT return and one premium, which must agree.
  core.setNow('2026-04-03T09:00:00.000Z');
  expect((await view('2026-03-21')).items.map((item) => item.phase)).toEqual([phase, phase]);
});

// Archiving goes from the bottom up: a filing before its work, an obligation before its client, a
// fee before its contract. Going the other way would leave active records under an archived
// parent. Coming back is guarded in the same spirit.
test('records are archived from the leaves, and a second active filing cannot come back', async () => {
  const { owner, client, of, setStatus, createWork } = await office();
  const { march } = await createWork();
  const filing = { ...of, workItemId: march.id, state: 'hazirlandi' } as const;
  const first = await owner.call('ofis.beyanKaydet', filing);
  // Two refusals: the work has an active filing, and the client has active obligations. Each
  // message names what stands in the way.
  await expect(setStatus('is', march, 'arsiv')).rejects.toThrow('etkin beyan kayıtları');
  await expect(setStatus('mukellef', client, 'arsiv')).rejects.toThrow('etkin yükümlülük kayıtları');
  await setStatus('beyan', first, 'arsiv');
  // With the first filing archived the same work may get another one.
  await owner.call('ofis.beyanKaydet', filing);
  // Bringing the first back would leave two active filings for one item. The version is 2 because
  // archiving has raised it; with the old one the refusal would come for another reason.
  await expect(setStatus('beyan', { ...first, version: 2 }, 'aktif')).rejects.toThrow(
    'başka bir etkin beyan',
  );

  const contract = await owner.call('ofis.sozlesmeKaydet', {
    ...of,
    title: 'Defter tutma',
    startsOn: '2026-02-01',
  });
  const fee = await owner.call('ofis.ucretKaydet', {
    ...of,
    contractId: contract.id,
    label: 'Şubat',
    amountMinor: 500_000,
    dueOn: '2026-03-01',
  });
  // The fee's id is real but belongs to Ada. Under another company it has to look as if it didn't
  // exist.
  const { id: other } = await owner.call('companies.create', { code: 'B', name: 'Başka' });
  await expect(
    owner.call('ofis.tahsilatKaydet', {
      companyId: other,
      feeId: fee.id,
      amountMinor: 1,
      paidOn: '2026-03-02',
    }),
  ).rejects.toThrow('bulunamadı');
  // Fee first, then contract. After that the fee can't return alone, as its contract would still
  // be archived.
  await setStatus('ucret', fee, 'arsiv');
  await setStatus('sozlesme', contract, 'arsiv');
  await expect(setStatus('ucret', { ...fee, version: 2 }, 'aktif')).rejects.toThrow('Bağlı sözleşme arşivde');
});

// One document has no period and was needed by 19 March, one has arrived, one is for February.
// Those still awaited are grouped by period, so two letters come out, while the arrived one
// appears in the list but in no letter.
test('awaited documents become one letter for each period, which opens in the mail program', async () => {
  const { core, owner, of } = await office();
  await owner.call('ofis.belgeKaydet', {
    ...of,
    title: 'Banka ekstresi',
    detail: 'TL & USD',
    neededBy: '2026-03-19',
  });
  await owner.call('ofis.belgeKaydet', { ...of, title: 'Bordro', state: 'alindi', receivedOn: '2026-03-02' });
  await owner.call('ofis.belgeKaydet', { ...of, title: 'Faturalar', periodLabel: '2026-02' });
  const { drafts, lines } = await owner.call('ofis.belgeIsteme', {});
  expect(drafts.map(({ subject }) => subject)).toEqual([
    'Ada · ilgili dönem için istenen belgeler',
    'Ada · 2026-02 dönemi için istenen belgeler',
  ]);
  // On 20 March just the bank statement's day has passed. The arrived document isn't late, nor is
  // the one without a day.
  expect(lines.map(({ late }) => late)).toEqual([true, false, false]);

  // Collects the addresses that would open the mail program, so that no real one is started.
  const opened: string[] = [];
  core.yonetim.platform.share = {
    ...core.yonetim.platform.share,
    openExternal: async (url) => void opened.push(url),
  };
  await owner.call('ofis.belgePostasi', { companyId: of.companyId });
  // The ampersand in the document's detail has to be escaped in the mail address. If it weren't,
  // the text would break off at "TL" and the day would be lost.
  expect(new URL(opened[0] ?? '').searchParams.get('body')).toContain(
    '1. Banka ekstresi (TL & USD) — en geç 19.03.2026',
  );

  // Who has left the office still owes what was for his time there.
  core.setNow('2026-04-16T09:00:00.000Z');
  const later = await owner.call('ofis.belgeIsteme', {});
  // One day after the engagement's end the statement, needed by 19 March, is still asked for. The
  // invoices had no such day and are dropped.
  expect([later.summary.missingDocs.value, later.drafts.map(({ periodLabel }) => periodLabel)]).toEqual([
    '1',
    [null],
  ]);
});

// An export of nothing is refused with a message rather than written as an empty file. Otherwise
// the result counts what was written and gives a reason for each item that was not.
test('open work is exported as a calendar file; what is left out is named', async () => {
  const { core, owner, createWork } = await office();
  const choice = { kaynak: 'donem-isleri', hatirlatmaGun: null } as const;
  await expect(owner.call('uyum.icsAktar', choice)).rejects.toThrow('Dışa aktarılacak son gün yok');
  // With two items, one completed, the file should hold one entry and name the other as left out.
  const { february } = await createWork();
  await owner.call('ofis.isKaydet', { ...february, stage: 'tamamlandi', checkedOn: '2026-02-27' });

  const folder = mkdtempSync(join(tmpdir(), 'zevra-takvim-'));
  // Registered before the export, so the folder goes even if an expectation below fails.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The chosen path has no extension; the result must carry ".ics" all the same.
  core.deps.saveFile = async () => join(folder, 'isler');
  expect(await owner.call('uyum.icsAktar', choice)).toMatchObject({
    fileName: 'isler.ics',
    yazilan: 1,
    atlananlar: [{ neden: 'İş tamamlandı; yaklaşan son gün değil.' }],
  });
  // The entry is a whole day without a time, 30 March, which is the VAT that is still open.
  expect(readFileSync(join(folder, 'isler.ics'), 'utf8')).toContain('DTSTART;VALUE=DATE:20260330');
});

// The amount comes from the company's return and not from the work, so archiving the work may take
// the item off the list but not the debt of 1,000 lira. It is read before and after.
test('a declared tax stays pending when the work of its day goes to the archive', async () => {
  const { owner, of, view, setStatus, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const totals = { odenecekMinor: 1_000_00 };
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi', totals } as const;
  await owner.call('beyanname.kaydet', filed);
  const pending = async () => (await view()).summary.pendingTax.value;
  expect(await pending()).toBe('1000');
  await setStatus('is', february, 'arsiv');
  expect(await pending()).toBe('1000');
});

// The cash plan is another place where a tax can be paid. A planned payment changes nothing yet;
// once it has happened it lowers what is pending, and when it is cancelled the debt is back.
test('a tax that was paid in the cash plan is no longer pending, nor is its work’s day ahead', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { march } = await createWork();
  const sent = { state: 'gonderildi', sentOn: '2026-03-19', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...of, ...sent, workItemId: march.id, accrualMinor: 1_000_00 });
  const pending = async () => (await view()).summary.pendingTax.value;
  const { companyId } = of;
  // Plans a payment on the work's calendar day and then marks it as made. The check in between
  // holds on both calls, the second time because the first payment was cancelled before.
  const pay = async (amountMinor: number, calendarId = march.calendarId ?? '') => {
    const payment = { companyId, calendarId, dueDate: '2026-03-20', amountMinor, currency: 'TRY' };
    const { id, version } = await owner.call('uyum.takvimPlanaEkle', payment);
    expect(await pending()).toBe('1000');
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
    // The version is raised by hand for the change of status just made, and the reason is there
    // for a later cancellation.
    return { companyId, id, version: version + 1, reason: 'Yanlış tutar' };
  };
  // 1,000 less 400 leaves 600.
  const part = await pay(400_00);
  expect(await pending()).toBe('600');
  // Cancelling a payment that had been made puts the whole 1,000 back, which the next call checks.
  await owner.call('cashflowItems.setStatus', { ...part, status: 'iptal' });
  await pay(1_000_00);
  expect(await pending()).toBe('0');
  core.deps.saveFile = async () => join(testFolder(), 'isler.ics');
  // The work's own stage is untouched; it is the payment that keeps its day out of the exported
  // file.
  expect(await owner.call('uyum.icsAktar', { kaynak: 'donem-isleri', hatirlatmaGun: null })).toMatchObject({
    atlananlar: [{ neden: expect.stringContaining('vergisi ödendi') }],
  });
});

// None of these payments is linked to the slip, so title, payer's counterpart, day and sum have to
// tell. A sum that fits to the kuruş is enough under a vague title such as "Sigorta". "Vergi" may
// exceed the slip by 388.60 when it is paid after 30 March, as a surcharge for the delay. A
// difference of ten kuruş before the due day fits nothing. Goods from a supplier with a tax-like
// name and a penalty don't count, even with the exact sum.
test.each([
  ['Tahakkuk ödemesi', null, '2026-03-20', 30_791_40, '0'],
  ['Sigorta', null, '2026-04-01', 30_791_40, '0'],
  ['Vergi dairesi ödemesi', null, '2026-03-20', 30_791_40, '0'],
  ['Vergi', null, '2026-04-09', 31_180_00, '0'],
  ['Tahakkuk ödemesi', null, '2026-03-20', 30_791_50, '30791.4'],
  ['Mart ayı malı', 'Vergi Kırtasiye', '2026-03-20', 30_791_40, '30791.4'],
  ['Ceza', null, '2026-03-20', 30_791_40, '30791.4'],
])(
  '“%s” to %s on %s of %i leaves %s of a slip of 30,791.40',
  async (title, counterparty, day, amountMinor, left) => {
    const { core, owner, of, view, createWork } = await office();
    const { companyId } = of;
    const { march } = await createWork();
    const sent = {
      state: 'gonderildi',
      sentOn: '2026-03-20',
      officialRef: 'T-1',
      accrualMinor: 30_791_40,
    } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId: march.id, ...sent });
    // Set to the day of the payment, so that it lies neither ahead nor in the future when it is
    // marked as made.
    core.setNow(`${day}T09:00:00.000Z`);
    const payment = { companyId, kind: 'odeme', title, counterparty, dueDate: day, amountMinor } as const;
    const item = await owner.call('cashflowItems.create', payment);
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
    // Either the whole slip is paid or none of it: these cases leave no part.
    expect((await view('2026-03-01')).summary.pendingTax.value).toBe(left);
  },
);

// The return tells 30,000.40 and no slip is on record. A payment of 30,791.40 is 791.00 more,
// which fits the stamp duties that a slip adds, so the tax is covered. "Muh." may stand for the
// withholding return or for the accountant, and the sum decides: 3,000 leaves the tax as it was.
test.each([
  ['Vergi ödemesi', 'kdv1', 'KDV', 30_791_40, 0],
  ['Muh. Şubat', 'muhtasar', 'Muhtasar', 30_791_40, 0],
  // The accountant's fee.
  ['Muh. Şubat', 'muhtasar', 'Muhtasar', 3_000_00, 30_000_40],
] as const)(
  '“%s” on the day of a %s return pays its %s and stamp duties by its sum where no office has written the slip',
  async (title, kind, taxType, amountMinor, left) => {
    const { owner, of } = await office();
    const { companyId } = of;
    const filed = { kind, periodLabel: '2026-02', status: 'verildi', filedAt: '2026-03-20' } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 30_000_40 } });
    const dueDate = '2026-03-20';
    const payment = { kind: 'odeme', title, dueDate, amountMinor } as const;
    const item = await owner.call('cashflowItems.create', { companyId, ...payment });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
    // Asked from the tax calendar, as there is no office work in this case that could tell it.
    const { items } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
    expect(items.find(({ periodLabel }) => periodLabel === '2026-02')?.unplannedMinor).toBe(left);
  },
);

// One transfer settles two slips. In the first row it is 12,345.60 + 30,791.40 = 43,137.00, in the
// second 791.00 + 30,791.40 = 31,582.40. The sum fits neither slip alone, so both have to be tried
// together.
test.each([
  ['a tax', 12_345_60, 12_000_00],
  ['only stamp duty', 791_00, 0],
])(
  'one “Vergi ödemesi” pays the two slips whose sum it is, the first with %s',
  async (_, firstMinor, odenecekMinor) => {
    const { owner, of, view, createWork } = await office();
    const { companyId } = of;
    const { february, march } = await createWork();
    // The first slip belongs to January's VAT and the second to February's, both sent on the day
    // of the payment.
    for (const [{ id }, accrualMinor] of [
      [february, firstMinor],
      [march, 30_791_40],
    ] as const) {
      const sent = { state: 'gonderildi', sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor } as const;
      await owner.call('ofis.beyanKaydet', { companyId, workItemId: id, ...sent });
    }
    // January's return tells less than its slip, 12,000 against 12,345.60, or nothing against 791.
    // The slip's sum has to be used for the match, or the total would miss by the difference.
    const filed = { kind: 'kdv1', periodLabel: '2026-01', status: 'verildi', filedAt: '2026-02-27' } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor } });
    const dueDate = '2026-03-20';
    const payment = {
      kind: 'odeme',
      title: 'Vergi ödemesi',
      dueDate,
      amountMinor: firstMinor + 30_791_40,
    } as const;
    const item = await owner.call('cashflowItems.create', { companyId, ...payment });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
    expect((await view('2026-01-01')).summary.pendingTax.value).toBe('0');
  },
);

// Two clients owe the very same amounts on the same days: 20,111.35 and 30,222.45. Each pays his
// own, either slip by slip or in one sum of 50,333.80. If payments were matched across companies,
// one client's money would be used up on the other's slip and something would stay open.
test.each([
  ['Sigorta', [20_111_35, 30_222_45]],
  ['KDV', [50_333_80]],
])('what one client paid as “%s” leaves nothing of another one’s payment open', async (title, amounts) => {
  const { core, owner, of, view } = await office();
  const { id: companyId } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-02-01' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  // The candidates of both clients are opened in one call.
  await owner.call('ofis.takvimdenIsOlustur', { items: (await view('2026-01-01')).candidates });
  // Slips by due day, so that the loop gives each client the same pair.
  const accruals = new Map([
    ['2026-03-02', 20_111_35],
    ['2026-03-30', 30_222_45],
  ]);
  for (const { id: workItemId, companyId: payer, work } of (await view('2026-01-01')).items) {
    const accrualMinor = accruals.get(work.dueDate);
    // Work on any other day gets no slip.
    if (!accrualMinor) continue;
    const sent = { state: 'gonderildi', sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor } as const;
    await owner.call('ofis.beyanKaydet', { companyId: payer, workItemId, ...sent });
  }
  core.setNow('2026-03-30T09:00:00.000Z');
  // The payer is the company of the cash plan, and nothing else in the payments differs between
  // the two.
  for (const payer of [of.companyId, companyId])
    for (const amountMinor of amounts) {
      const payment = { companyId: payer, kind: 'odeme', title, dueDate: '2026-03-30', amountMinor } as const;
      const item = await owner.call('cashflowItems.create', payment);
      await owner.call('cashflowItems.setStatus', {
        ...item,
        status: 'gerceklesti',
        settledOn: '2026-03-30',
      });
    }
  // The sum over the whole office is zero just when each of the four slips has found its payment.
  expect((await view('2026-01-01')).summary.pendingTax.value).toBe('0');
});

// Two slips are nearly equal: 46,219.90 of 2 March and 46,228.90 of 30 March. The later payment,
// called "KDV", is 9.00 more than the earlier slip, so it could pass for that one with a
// surcharge. But that slip was already paid to the kuruş by "Sigorta", and the payment must go to
// its own.
test('a tax that is paid by its name is that of its own slip, not an earlier one that “Sigorta” has paid', async () => {
  const { core, owner, of, view } = await office();
  const { companyId } = of;
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
  await owner.call('ofis.takvimdenIsOlustur', { items: (await view('2026-01-01')).candidates });
  // due is the day of the work that gets the slip; the other fields describe the payment. The
  // second slip is paid four days after its day.
  const slips = [
    { due: '2026-03-02', title: 'Sigorta', dueDate: '2026-03-02', amountMinor: 46_219_90 },
    { due: '2026-03-26', title: 'Vergi', dueDate: '2026-03-30', amountMinor: 15_240_25 },
    { due: '2026-03-30', title: 'KDV', dueDate: '2026-03-30', amountMinor: 46_228_90 },
  ];
  for (const { id: workItemId, work } of (await view('2026-01-01')).items) {
    // Work without a slip in the table is passed over, since the new tax brings more days than the
    // three.
    const accrualMinor = slips.find(({ due }) => due === work.dueDate)?.amountMinor;
    if (!accrualMinor) continue;
    const sent = { state: 'gonderildi', sentOn: '2026-03-02', officialRef: 'T-1', accrualMinor } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId, ...sent });
  }
  core.setNow('2026-03-30T09:00:00.000Z');
  for (const { title, dueDate, amountMinor } of slips) {
    const payment = { companyId, kind: 'odeme', title, dueDate, amountMinor } as const;
    const item = await owner.call('cashflowItems.create', payment);
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
  }
  expect((await view('2026-01-01')).summary.pendingTax.value).toBe('0');
});

// The work was done and paid, and months later a corrected return raises the tax to 1,300. Of the
// 1,000 paid before, all counts, so 300 is left. Where the slip of 791 held nothing but stamp
// duty, the payment counts for nothing of the tax and the whole 1,300 is open.
test.each([
  ['a tax', 1_000_00, 1_000_00, 300_00],
  ['nothing but stamp duty', 0, 791_00, 1_300_00],
])(
  'a return that is corrected after %s was paid leaves the rest to pay, however late',
  async (_, taxMinor, accrualMinor, leftMinor) => {
    const { core, owner, of, view, createWork } = await office();
    const { february } = await createWork();
    // Saves the return of the same period again; the second call is the correction.
    const declare = (odenecekMinor: number) =>
      owner.call('beyanname.kaydet', {
        companyId: of.companyId,
        kind: 'kdv1',
        periodLabel: '2026-01',
        status: 'verildi',
        filedAt: '2026-03-02',
        totals: { odenecekMinor },
      });
    await declare(taxMinor);
    await owner.call('ofis.beyanKaydet', {
      ...of,
      workItemId: february.id,
      state: 'odendi',
      sentOn: '2026-03-02',
      officialRef: 'T-1',
      accrualMinor,
      paidOn: '2026-03-02',
      paidMinor: accrualMinor,
      evidenceRef: 'Dekont',
    });
    // Read again because saving the filing has changed the work: its current version has to go
    // into the next save.
    const [item] = (await view('2026-01-01')).items;
    await owner.call('ofis.isKaydet', {
      ...february,
      ...item?.work,
      stage: 'tamamlandi',
      checkedOn: '2026-03-02',
    });
    core.setNow('2026-07-10T09:00:00.000Z');
    // Settled, so nothing is pending before the correction.
    expect((await view()).summary.pendingTax.value).toBe('0');
    await declare(1_300_00);
    const { summary, items } = await view();
    // The finished item of March comes back into the default list in July, with the open rest and
    // no longer settled.
    expect([summary.pendingTax.value, items[0]?.openMinor, items[0]?.isSettled]).toEqual([
      String(leftMinor / 100),
      leftMinor,
      false,
    ]);
    // The issue says that the amount has changed, which is why completed work turns up again.
    expect(items[0]?.issues.map(({ code }) => code)).toContain('tahakkuk_degisti');
  },
);

// The titles name the month, so two full payments for January stand out. A rest of 10.00 under its
// own title and the VAT of another month at the same sum are ordinary, and a warning there would
// be noise.
test.each([
  ['the same month’s VAT twice', 'Ocak KDV', 'Ocak KDV', 1_000_00, true],
  ['the VAT and its late rest', 'Ocak KDV', 'Ocak KDV kalanı', 10_00, false],
  ['the VAT of two months', 'Ocak KDV', 'Şubat KDV', 1_000_00, false],
])('a cash plan that pays %s', async (_, first, second, secondMinor, isTwice) => {
  const { owner, of, view, createWork } = await office();
  await createWork();
  const { companyId } = of;
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  const totals = { odenecekMinor: 1_000_00 };
  // January's tax is 1,000, so the first payment alone covers it.
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-02-24', totals });
  for (const [title, amountMinor, settledOn] of [
    [first, 1_000_00, '2026-02-27'],
    [second, secondMinor, '2026-03-02'],
  ] as const) {
    const payment = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: settledOn } as const;
    const { id, version } = await owner.call('cashflowItems.create', { ...payment, amountMinor });
    const made = { companyId, id, version, status: 'gerceklesti', settledOn } as const;
    await owner.call('cashflowItems.setStatus', made);
  }
  const { attention } = await view();
  // The message also has to give the amount that was paid for a second time.
  expect(attention.join().includes('iki kez ödenmiş görünüyor; 1.000,00')).toBe(isTwice);
});

// The company paid 1,000 while its return said so; the correction to 900 turns 100 of it into too
// much. Before the correction the same payment must raise no issue.
test('a tax that its company had paid before a correction lowered it is told as paid too much', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', {
    ...filed,
    filedAt: '2026-03-02',
    totals: { odenecekMinor: 1_000_00 },
  });
  const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: '2026-03-02', currency: 'TRY' };
  const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor: 1_000_00 });
  await owner.call('cashflowItems.setStatus', { ...item, companyId, status: 'gerceklesti' });
  // January's item is the first one from February on; the answer is whether it has the issue.
  const isTold = async () =>
    (await view('2026-02-01')).items[0]?.issues.some(({ code }) => code === 'fazla_odeme');
  expect(await isTold()).toBe(false);
  await owner.call('beyanname.kaydet', {
    ...filed,
    filedAt: '2026-03-20',
    totals: { odenecekMinor: 900_00 },
  });
  expect(await isTold()).toBe(true);
});

// The office first notes 18,000 of 30,000, the client pays 12,000, and then the office writes
// 30,000 as the total paid. The client's part now stands in both places. Adding them would give
// 42,000 and hide the correction to 36,000; counted once it leaves 6,000.
test('a correction leaves its rest to pay where the office had noted what the client paid', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const sent = { ...of, workItemId: february.id, sentOn: '2026-02-27', officialRef: 'T-1' } as const;
  const paid = { state: 'odendi', evidenceRef: 'Dekont' } as const;
  const first = { accrualMinor: 30_000_00, paidMinor: 18_000_00, paidOn: '2026-02-27' };
  const { id, version } = await owner.call('ofis.beyanKaydet', { ...sent, ...paid, ...first });
  const { companyId } = of;
  const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: '2026-03-02', currency: 'TRY' };
  const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor: 12_000_00 });
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-03-02' });
  const all = { paidMinor: 30_000_00, paidOn: '2026-03-02' };
  // The second note has the same id and states the whole sum, so it takes the place of the 18,000.
  await owner.call('ofis.beyanKaydet', { ...sent, ...paid, ...all, accrualMinor: 30_000_00, id, version });
  const corrected = { accrualMinor: 36_000_00, id, version: version + 1 };
  await owner.call('ofis.beyanKaydet', { ...sent, ...paid, ...all, ...corrected });
  expect((await view('2026-02-01')).items[0]?.openMinor).toBe(6_000_00);
});

// The slip grows from 33,000 to 34,500 and then to 35,000. The second payment of 1,555.50 covers
// the added 1,500 and a surcharge of 55.50 for the delay. That surcharge must not lower the next
// addition, which stays open at its full 500.
test('a surcharge pays nothing of the next correction where only the office has written the slips', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const sent = { ...of, workItemId: february.id, state: 'gonderildi', officialRef: 'T-1' } as const;
  let filing: { id: string; version: number } | undefined;
  // Each row has the day, the slip's new total and what is paid on that day; the last one is a
  // correction without a payment.
  for (const [day, accrualMinor, amountMinor] of [
    ['2026-03-02', 33_000_00, 33_000_00],
    ['2026-03-11', 34_500_00, 1_555_50],
    ['2026-04-02', 35_000_00, 0],
  ] as const) {
    core.setNow(`${day}T09:00:00.000Z`);
    // In the first round both are undefined and a filing is created; later rounds correct that
    // same filing.
    const known = { id: filing?.id, version: filing?.version };
    filing = await owner.call('ofis.beyanKaydet', { ...sent, ...known, sentOn: '2026-03-02', accrualMinor });
    const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: day, currency: 'TRY' };
    if (!amountMinor) continue;
    const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  }
  expect((await view('2026-02-01')).items[0]?.openMinor).toBe(500_00);
});

// Of 9,500 the client transfers 4,000 and the rest is offset. The offset appears in the cash plan
// as a payment of zero that was made, and it closes what is left. So neither an open amount nor a
// reminder to pay may remain.
test('a tax that was offset with a VAT refund is open in the office’s work neither', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const sent = { state: 'gonderildi', sentOn: '2026-02-27', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...of, ...sent, workItemId: february.id, accrualMinor: 9_500_00 });
  // The order matters to the story: a part in money first, then the zero that ends the matter.
  for (const amountMinor of [4_000_00, 0]) {
    const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: '2026-03-02', currency: 'TRY' };
    const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-03-02' });
  }
  const [item] = (await view('2026-02-01')).items;
  expect([item?.openMinor, item?.issues.some(({ code }) => code === 'odeme_bekliyor')]).toEqual([0, false]);
});

// The slip of 9,500 stays on record as the office wrote it, while the return is corrected to
// 9,000. As nothing was paid, the lower and later figure is what is owed, without the 500 between
// them.
test('a correction that lowers an unpaid tax leaves nothing of the earlier slip to pay', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const filed = { companyId: of.companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  const sent = { state: 'gonderildi', sentOn: '2026-02-27', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...of, ...sent, workItemId: february.id, accrualMinor: 9_500_00 });
  for (const odenecekMinor of [9_500_00, 9_000_00])
    await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-02-27', totals: { odenecekMinor } });
  expect((await view('2026-02-01')).items[0]?.openMinor).toBe(9_000_00);
});

// A planned payment covers what it was planned for. When the return then rises by 10,000, that
// addition has to show as unplanned in the calendar and as a second line in the cash plan. The
// first row plans the tax itself, the second nothing but the stamp duty of a return without tax.
test.each([
  ['tax', 40_625_00, 40_625_00],
  ['stamp duty', 0, 791_00],
])(
  'what a correction adds to a planned %s is open in the calendar, and expected beside it',
  async (_, taxMinor, plannedMinor) => {
    const { owner, of, createWork } = await office();
    const { march } = await createWork();
    const { companyId } = of;
    const filed = { companyId, kind: 'kdv1', periodLabel: '2026-02', status: 'verildi' } as const;
    const declare = (odenecekMinor: number) =>
      owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-03-20', totals: { odenecekMinor } });
    await declare(taxMinor);
    const tax = { companyId, calendarId: march.calendarId ?? '', dueDate: '2026-03-30', currency: 'TRY' };
    const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor: plannedMinor });
    await declare(taxMinor + 10_000_00);
    // Reads the same matter from two sides: the unplanned rest in the tax calendar, and the VAT
    // lines of 30 March in the cash plan with its issues.
    const seen = async () => {
      const { items } = await owner.call('uyum.takvim', {
        companyId,
        taxType: march.taxType ?? '',
        month: 3,
      });
      const { lines, issues } = await owner.call('cashPlan.get', { companyId });
      const planned = lines.filter(({ date, label }) => date === '2026-03-30' && label.startsWith('KDV'));
      return [
        items.find(({ calendarId }) => calendarId === march.calendarId)?.unplannedMinor,
        planned.map(({ amountMinor }) => amountMinor).sort(),
        issues.map(({ code }) => code),
      ];
    };
    expect(await seen()).toEqual([10_000_00, [10_000_00, plannedMinor], []]);
    // Raising the planned payment by the addition takes the separate line away and leaves one with
    // the whole sum, so nothing is expected twice.
    await owner.call('cashflowItems.update', { ...item, amountMinor: plannedMinor + 10_000_00 });
    expect(await seen()).toEqual([0, [plannedMinor + 10_000_00], []]);
  },
);

// The client paid 5,000 in time, so 25,000 was left. The office paid 25,925 on 20 March, of which
// 925 is the surcharge. Together that is 30,925 against a slip of 30,000, and the surplus must
// show neither as open nor as paid too much.
test('the rest that the office paid late, with its surcharge, pays the tax beside the client’s part', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: '2026-03-02', currency: 'TRY' };
  const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor: 5_000_00 });
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-03-02' });
  const sent = { sentOn: '2026-02-27', officialRef: 'T-1', accrualMinor: 30_000_00 };
  const paid = {
    state: 'odendi',
    paidOn: '2026-03-20',
    paidMinor: 25_925_00,
    evidenceRef: 'Dekont',
  } as const;
  await owner.call('ofis.beyanKaydet', { ...of, workItemId: february.id, ...sent, ...paid });
  expect((await view('2026-02-01')).items[0]?.openMinor).toBe(0);
});

// The slip holds 791 of stamp duty and no tax. A payment called "Damga vergisi" fits by sum and
// day; with the month of the return, January, it fits as well. With another month, November, it is
// for something else, although the sum is the same.
test.each([
  ['Damga vergisi', 0],
  ['Ocak damga vergisi', 0],
  ['Kasım damga vergisi', 791_00],
])(
  'the stamp duty on the slip of a VAT return without tax is paid as “%s”: %i stays open',
  async (...row) => {
    const [title, openMinor] = row;
    const { owner, of, view, createWork } = await office();
    const { february } = await createWork();
    const { companyId } = of;
    const sent = { ...of, workItemId: february.id, sentOn: '2026-02-27', officialRef: 'T-1' } as const;
    await owner.call('ofis.beyanKaydet', { ...sent, state: 'gonderildi', accrualMinor: 791_00 });
    const fields = { companyId, kind: 'odeme', title, dueDate: '2026-03-02', amountMinor: 791_00 } as const;
    const item = await owner.call('cashflowItems.create', fields);
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-03-02' });
    expect((await view('2026-02-01')).items[0]?.openMinor).toBe(openMinor);
  },
);

// The slip goes from 55,000 up to 60,000 and down to 57,000. Paid are 55,000 in time and 2,074
// later: 2,000 for what was still owed and 74 as surcharge. The total of 57,074 exceeds the last
// slip, but the 74 is the price of the delay and not an overpayment.
test('a surcharge that the client paid after a correction is nothing paid too much', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const sent = { ...of, workItemId: february.id, sentOn: '2026-02-27', officialRef: 'T-1' } as const;
  let filing: { id: string; version: number } | undefined;
  for (const accrualMinor of [55_000_00, 60_000_00, 57_000_00]) {
    const known = { id: filing?.id, version: filing?.version };
    filing = await owner.call('ofis.beyanKaydet', { ...sent, ...known, state: 'gonderildi', accrualMinor });
  }
  for (const [day, amountMinor] of [
    ['2026-03-02', 55_000_00],
    ['2026-03-20', 2_074_00],
  ] as const) {
    const tax = { companyId, calendarId: february.calendarId ?? '', dueDate: day, currency: 'TRY' };
    const item = await owner.call('uyum.takvimPlanaEkle', { ...tax, amountMinor });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  }
  const codes = (await view('2026-02-01')).items[0]?.issues.map(({ code }) => code);
  expect(codes).not.toContain('fazla_odeme');
});

// The payments are called "KDV ödemesi" without a month, and the later ones lie near 30 March, the
// day of February's VAT. Their sums still fit January's corrections: 61,000, then 1,500 more, then
// 1,500 more with a surcharge of 40. They have to be counted there.
test('what a correction has added to a month’s VAT is paid by “KDV ödemesi” near the next month’s day', async () => {
  const { core, owner, of, view, createWork } = await office();
  await createWork();
  core.setNow('2026-04-02T09:00:00.000Z');
  const filed = { companyId: of.companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  for (const [day, odenecekMinor, amountMinor] of [
    ['2026-02-27', 61_000_00, 61_000_00],
    ['2026-03-24', 62_500_00, 1_500_00],
    // With its surcharge.
    ['2026-03-31', 64_000_00, 1_540_00],
  ] as const) {
    // Each return is followed by its own payment, so that every sum answers the addition that was
    // filed just before.
    await owner.call('beyanname.kaydet', { ...filed, filedAt: day, totals: { odenecekMinor } });
    const fields = { companyId: of.companyId, kind: 'odeme', title: 'KDV ödemesi', dueDate: day } as const;
    const item = await owner.call('cashflowItems.create', { ...fields, amountMinor });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  }
  const { items } = await view('2026-02-01');
  expect(items.find(({ work }) => work.title.includes('Ocak 2026'))?.openMinor).toBe(0);
});

// January's VAT of 18,000 has no payment on record, and a plan of 18,000 stands on 30 March. The
// equal sum invites a match with January. But a plan for the day of February's VAT belongs to
// February, so January stays open at 18,000 and February is covered.
test('a planned VAT of the same amount as the month before, whose payment nobody noted, is its own month’s', async () => {
  const { owner, of } = await office();
  const { companyId } = of;
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', {
    ...filed,
    filedAt: '2026-02-27',
    totals: { odenecekMinor: 18_000_00 },
  });
  const planned = {
    kind: 'odeme',
    title: 'KDV ödemesi',
    dueDate: '2026-03-30',
    amountMinor: 18_000_00,
  } as const;
  await owner.call('cashflowItems.create', { companyId, ...planned });
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', month: 3 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([18_000_00, 0]);
});

// January's 52,000 was paid on 20 March, late, and on the very day when February's 11,000 was
// filed. By its day the payment lies closer to February's, by its sum it is January's.
test('January’s VAT that “KDV ödemesi” paid once February’s was filed, too, is January’s', async () => {
  const { core, owner, of } = await office();
  const { companyId } = of;
  core.setNow('2026-04-02T09:00:00.000Z');
  for (const [month, filedAt, odenecekMinor, day] of [
    ['2026-01', '2026-02-20', 52_000_00, '2026-03-20'],
    ['2026-02', '2026-03-20', 11_000_00, '2026-03-30'],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel: month, status: 'verildi', filedAt } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
    const payment = {
      kind: 'odeme',
      title: 'KDV ödemesi',
      dueDate: day,
      amountMinor: odenecekMinor,
    } as const;
    const item = await owner.call('cashflowItems.create', { companyId, ...payment });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  }
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', year: 2026 });
  // Zero and null both become an empty list and vanish, so that just an amount still unplanned
  // would show here.
  expect(items.flatMap(({ unplannedMinor }) => unplannedMinor || [])).toEqual([]);
});

// The taxes here fall due in two instalments, and the first is paid early. Whether the second is
// covered depends on the title: "1. ve 2. taksit", both months by name or "Yıllık" cover the two.
// A plain title covers the first alone, and a stated first instalment outweighs "Yıllık". Covered
// means 0; null means that the payment says nothing of the second.
test.each([
  ['Motorlu taşıtlar vergisi', 'MTV', '2026-01-05', null],
  ['Emlak vergisi', 'Emlak vergisi 1. taksit', '2026-03-02', null],
  ['Emlak vergisi', 'Emlak vergisi', '2026-03-02', null],
  ['Emlak vergisi', 'Emlak vergisi 1. ve 2. taksit', '2026-03-02', 0],
  ['Emlak vergisi', 'Gebze Belediyesi emlak vergisi 1.+2. taksit', '2026-03-02', 0],
  ['Emlak vergisi', 'Yıllık emlak vergisi', '2026-03-02', 0],
  ['Emlak vergisi', 'Yıllık emlak vergisi 1. taksit', '2026-03-02', null],
  ['Emlak vergisi', 'Mayıs ve Kasım emlak vergisi', '2026-03-02', 0],
  ['Motorlu taşıtlar vergisi', 'Ocak ve Temmuz MTV', '2026-01-20', 0],
])('%s is paid weeks before its last day', async (taxType, title, day, second) => {
  const { owner, companyId } = await soleTrader();
  const payment = { companyId, kind: 'odeme', title, dueDate: day, amountMinor: 9_800_00 } as const;
  const item = await owner.call('cashflowItems.create', payment);
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  const { items } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
  // The two entries are the instalments in the order of their days; in each row the first is
  // covered.
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0, second]);
});

// The title names withheld tax and premiums in one word. A payment of 40,000 equals 10,000 +
// 30,000 and settles both slips. One of 10,000 equals the first slip alone, so the premiums stay
// open.
test.each([
  [40_000_00, [0, 0]],
  [10_000_00, [0, 30_000_00]],
])('“MUHSGK” of %i pays the premiums, too, where it is as much as both slips', async (amountMinor, open) => {
  const { owner, companyId } = await soleTrader();
  const { rows } = await owner.call('ofis.portfoy', { companyId });
  const clientId = rows[0]?.client?.id ?? '';
  // soleTrader() has income tax alone, so the two others are added for this case.
  for (const taxType of ['Muhtasar', 'SGK primi'])
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  const july = { companyId, from: '2026-07-20', to: '2026-07-31' };
  const { candidates } = await owner.call('ofis.donemIsleri', july);
  const { items: works } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  // The July half of the income tax falls into the same range. It gets no slip and is filtered out
  // again below through its missing filing.
  for (const { id: workItemId, taxType } of works.filter((work) => work.taxType !== 'Gelir vergisi')) {
    const accrualMinor = taxType === 'Muhtasar' ? 10_000_00 : 30_000_00;
    const slip = { state: 'gonderildi', sentOn: '2026-07-20', officialRef: 'T-1', accrualMinor } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId, ...slip });
  }
  const payment = { companyId, kind: 'odeme', title: 'MUHSGK', dueDate: '2026-07-20', amountMinor } as const;
  const item = await owner.call('cashflowItems.create', payment);
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-07-20' });
  const { items } = await owner.call('ofis.donemIsleri', july);
  const owed = items.filter(({ filing }) => filing).map(({ openMinor }) => openMinor);
  expect(owed).toEqual(open);
});

// Both halves have a slip of 5,000 already, so a payment in May could in principle go to either.
// It fills the first half first: a second payment of 5,000 then covers the other, and one of 2,000
// leaves 3,000 of it.
test.each([
  [[5_000_00], [0, 5_000_00]],
  [
    [5_000_00, 5_000_00],
    [0, 0],
  ],
  [
    [5_000_00, 2_000_00],
    [0, 3_000_00],
  ],
])(
  'payments of %j in May are for the property tax from its first half on, though both slips were written before',
  async (paid, open) => {
    const { owner, companyId } = await soleTrader();
    const { rows } = await owner.call('ofis.portfoy', { companyId });
    const clientId = rows[0]?.client?.id ?? '';
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Emlak vergisi' });
    // The calendar ids are taken from the tax calendar, since the office's view offers days by
    // range and the second half lies months ahead.
    const { items: halves } = await owner.call('uyum.takvim', {
      companyId,
      taxType: 'Emlak vergisi',
      year: 2026,
    });
    const asked = halves.map(({ calendarId }) => ({ clientId, calendarId }));
    const slip = {
      state: 'gonderildi',
      sentOn: '2026-03-02',
      officialRef: 'T-1',
      accrualMinor: 5_000_00,
    } as const;
    for (const { id: workItemId } of (await owner.call('ofis.takvimdenIsOlustur', { items: asked })).items)
      await owner.call('ofis.beyanKaydet', { companyId, workItemId, ...slip });
    // The payments differ in their sums alone: title and day are the same, so no name can direct
    // the second one.
    const payment = { companyId, kind: 'odeme', title: 'Emlak vergisi', dueDate: '2026-05-20' } as const;
    for (const amountMinor of paid) {
      const item = await owner.call('cashflowItems.create', { ...payment, amountMinor });
      await owner.call('cashflowItems.setStatus', {
        ...item,
        status: 'gerceklesti',
        settledOn: '2026-05-20',
      });
    }
    const { items } = await owner.call('ofis.donemIsleri', {
      companyId,
      from: '2026-05-01',
      to: '2026-12-01',
    });
    expect(items.filter(({ filing }) => filing).map(({ openMinor }) => openMinor)).toEqual(open);
  },
);

// The size of the slip tells what a payment covers. The property tax slip of 4,900 is for one
// half, so 9,800 is twice that and pays the year. The income tax slip of 9,800 was paid under the
// title of the first instalment, so it is itself the first half, and nothing is said about the
// second.
test.each([
  ['just twice the first half', 'Emlak vergisi', '2026-05', 'Emlak vergisi', 4_900_00, 0],
  ['the slip as the first half', 'Gelir vergisi', '2026-03', 'Gelir vergisi 1. taksit', 9_800_00, null],
])(
  'a client pays %s: the second one of %s is known',
  async (_, taxType, month, title, accrualMinor, second) => {
    const { owner, companyId } = await soleTrader();
    const { items: years } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
    const { rows } = await owner.call('ofis.portfoy', { companyId });
    const clientId = rows[0]?.client?.id ?? '';
    // soleTrader() already has the income tax; saving it again would be refused as a repeat.
    if (taxType !== 'Gelir vergisi')
      await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
    const asked = years
      .filter(({ dueDate }) => dueDate >= month)
      .map(({ calendarId }) => ({ clientId, calendarId }));
    // Work is opened for the first half alone; the second is judged without work or slip.
    const [work] = (await owner.call('ofis.takvimdenIsOlustur', { items: asked.slice(0, 1) })).items;
    const dueDate = `${month}-20`;
    const slip = { state: 'gonderildi', sentOn: `${month}-05`, officialRef: 'T-1', accrualMinor } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId: work?.id ?? '', ...slip });
    const payment = { companyId, kind: 'odeme', title, dueDate, amountMinor: 9_800_00 } as const;
    const item = await owner.call('cashflowItems.create', payment);
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
    const { items } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
    expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0, second]);
  },
);

// The words "1. ve 2. taksit" must not spread a payment beyond the tax and year that the title
// names. March's VAT covers March alone. Vehicle tax for 2025 covers nothing in 2026, although it
// is paid in January. For the income tax both halves are covered, and their period is 2025 because
// that is the year of the income.
test.each([
  ['KDV', 'Mart KDV 1. ve 2. taksit', '2026-04-28', ['2026-03']],
  ['Motorlu taşıtlar vergisi', '2025 MTV 1. ve 2. taksit', '2026-01-05', []],
  ['Gelir vergisi', '2026 Gelir vergisi 1. ve 2. taksit', '2026-03-30', ['2025', '2025']],
])('two instalments pay no other %s', async (taxType, title, day, paid) => {
  const { owner, companyId } = await soleTrader();
  const payment = { companyId, kind: 'odeme', title, dueDate: day, amountMinor: 9_800_00 } as const;
  const item = await owner.call('cashflowItems.create', payment);
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  const { items } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
  const covered = items.filter(({ unplannedMinor }) => unplannedMinor === 0);
  expect(covered.map(({ periodLabel }) => periodLabel)).toEqual(paid);
});

// The year's tax rises from 10,000 to 12,000, so the first half grows from 5,000 to 6,000. The
// second payment of 1,000 in May has the first instalment in its title and covers just that
// growth.
test('what a correction has added to a first half is paid with it in May', async () => {
  const { owner, companyId } = await soleTrader();
  const filed = { companyId, kind: 'diger', periodLabel: '2025', status: 'verildi' } as const;
  for (const [day, odenecekMinor, amountMinor] of [
    ['2026-03-25', 10_000_00, 5_000_00],
    ['2026-05-12', 12_000_00, 1_000_00],
  ] as const) {
    const totals = { odenecekMinor };
    await owner.call('beyanname.kaydet', { ...filed, note: 'Gelir vergisi', filedAt: day, totals });
    const half = { companyId, kind: 'odeme', title: 'Gelir vergisi 1. taksit', dueDate: day } as const;
    const item = await owner.call('cashflowItems.create', { ...half, amountMinor });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
  }
  // March's line alone is read; the second half isn't part of this case.
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Gelir vergisi', month: 3 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0]);
});

// 9,000 was paid, then return and slip both fall to 5,000. There is nothing more to pay, so the
// issue that asks for a changed amount would mislead. In the second round the payment is sent
// unchanged beside the lower slip.
test('a correction that lowers a paid tax asks for nothing', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const filed = { companyId: of.companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  const sent = { ...of, workItemId: february.id, sentOn: '2026-03-02', officialRef: 'T-1' } as const;
  const paid = { state: 'odendi', paidMinor: 9_000_00, paidOn: '2026-03-02', evidenceRef: 'Dekont' } as const;
  let known: { id: string; version: number } | undefined;
  for (const odenecekMinor of [9_000_00, 5_000_00]) {
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
    const filing = { ...sent, ...paid, accrualMinor: odenecekMinor, id: known?.id, version: known?.version };
    known = await owner.call('ofis.beyanKaydet', filing);
  }
  const codes = (await view('2026-02-01')).items[0]?.issues.map(({ code }) => code);
  expect(codes).not.toContain('tahakkuk_degisti');
});

// The slip of 10,791 is 10,000 of tax and 791 of stamp duty, and it was paid in full. When the tax
// rises to 10,500, 500 is open: the 791 must not be taken for a part of the tax, or nearly the
// whole addition would look paid by more than it was.
test('stamp duties that were paid with a return pay nothing of its correction', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const filed = { companyId: of.companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  const declare = (filedAt: string, odenecekMinor: number) =>
    owner.call('beyanname.kaydet', { ...filed, filedAt, totals: { odenecekMinor } });
  await declare('2026-03-02', 10_000_00);
  const slip = { accrualMinor: 10_791_00, paidMinor: 10_791_00, evidenceRef: 'Dekont' };
  const sent = { sentOn: '2026-03-02', officialRef: 'T-1', paidOn: '2026-03-02' };
  const paid = { ...of, ...sent, ...slip, workItemId: february.id, state: 'odendi' } as const;
  const filing = await owner.call('ofis.beyanKaydet', paid);
  const pending = async () => (await view()).summary.pendingTax.value;
  expect(await pending()).toBe('0');
  core.setNow('2026-04-10T09:00:00.000Z');
  await declare('2026-04-10', 10_500_00);
  expect(await pending()).toBe('500');

  // The late correction has a slip with stamp duty of its own.
  const { id, version } = filing;
  // Tax of 10,500 and two stamp duties of 791 make 12,082 as the total paid by then. The slip's
  // own figure isn't changed, so the surplus has to be understood as the duties.
  const both = { paidMinor: 10_500_00 + 2 * 791_00, paidOn: '2026-04-10' };
  await owner.call('ofis.beyanKaydet', { ...paid, ...both, id, version });
  expect((await view('2026-02-01')).items[0]?.openMinor).toBe(0);
  core.setNow('2026-04-20T09:00:00.000Z');
  await declare('2026-04-20', 10_800_00);
  // After both duties the next correction is again open with its plain difference, 10,800 less
  // 10,500.
  expect(await pending()).toBe('300');
});

// Here the office has no filing at all: the return and the payment are the company's own, and the
// work is completed. The correction from 1,000 to 1,300 still has to reach the office's summary,
// where otherwise nobody would see the 300.
test('a correction that only the company has recorded leaves its rest to pay when the work was done', async () => {
  const { owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 1_000_00 } });
  const payment = {
    companyId,
    calendarId: february.calendarId ?? '',
    dueDate: '2026-03-02',
    currency: 'TRY',
  };
  const { id, version } = await owner.call('uyum.takvimPlanaEkle', { ...payment, amountMinor: 1_000_00 });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  await owner.call('ofis.isKaydet', { ...february, stage: 'tamamlandi', checkedOn: '2026-03-02' });
  expect((await view()).summary.pendingTax.value).toBe('0');
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 1_300_00 } });
  expect((await view()).summary.pendingTax.value).toBe('300');
});

// Follows one slip of 1,791, which is 1,000 of tax and 791 of duty, from its writing to its
// payment. The return says 1,000 throughout, so each place that compares the two must allow for
// the duty.
test('the stamp duty on the accrual slip is neither paid nor planned too much, and pending with its tax alone', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { march } = await createWork();
  const { companyId } = of;
  const declare = (odenecekMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: '2026-02',
      status: 'verildi',
      totals: { odenecekMinor },
    });
  // Gives the pending sum followed by the codes of the item's issues. From 10 March on February's
  // VAT is the first item.
  const seen = async () => {
    const { summary, items } = await view('2026-03-10');
    return [summary.pendingTax.value, ...(items[0]?.issues ?? []).map(({ code }) => code)];
  };
  const sent = { ...of, workItemId: march.id, sentOn: '2026-03-20', officialRef: 'T-1' };
  const filing = await owner.call('ofis.beyanKaydet', { ...sent, state: 'gonderildi', accrualMinor: 900_00 });
  await declare(0);
  expect(await seen()).toEqual(['0']);

  await declare(1_000_00);
  const onSlip = 1_791_00;
  const written = { ...sent, ...filing, state: 'gonderildi', accrualMinor: onSlip } as const;
  const { version } = await owner.call('ofis.beyanKaydet', written);
  // Pending is the sum on the slip, not the tax of the return.
  expect((await seen())[0]).toBe('1791');
  const payment = { companyId, calendarId: march.calendarId ?? '', dueDate: '2026-03-30', currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', { ...payment, amountMinor: onSlip });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  // A plan of 1,791 beside a return of 1,000 must not be reported as a differing amount.
  expect(issues.map(({ code }) => code)).not.toContain('vergi_tutari_farkli');
  const paid = await owner.call('ofis.beyanKaydet', {
    ...sent,
    id: filing.id,
    version,
    state: 'odendi',
    accrualMinor: onSlip,
    paidOn: '2026-03-20',
    paidMinor: onSlip,
    evidenceRef: 'Dekont',
  });
  // Paid in full: nothing pending and no issue.
  expect(await seen()).toEqual(['0']);
  // Only what is above the slip was paid too much.
  const { version: last } = await owner.call('ofis.beyanKaydet', { ...paid, paidMinor: onSlip + 1_00 });
  const open = async () => (await view('2026-03-10')).items[0]?.openMinor;
  // A negative open amount means paid too much. One lira above the slip, paid before the due day,
  // is such a surplus.
  expect(await open()).toBe(-1_00);
  // Paid late it was the surcharge, also where nobody has written the slip.
  core.setNow('2026-04-10T09:00:00.000Z');
  const late = {
    ...paid,
    version: last,
    accrualMinor: null,
    paidOn: '2026-04-10',
    paidMinor: onSlip + 14_00,
  };
  // Now paid on 10 April, after the due day, and without a slip: the 14.00 beyond tax and duty is
  // taken as the price of the delay, so nothing is open in either direction.
  await owner.call('ofis.beyanKaydet', late);
  expect(await open()).toBe(0);
});

// The slip covers the year, 1,000, but in March just half of it is due. Paying 500 is therefore
// complete for now, and paying 1,000 isn't too much, since the rest counts for July.
test.each([
  ['the first half', 500_00],
  ['the whole year', 1_000_00],
])('of an income tax of which %s is paid in March nothing is late or paid too much', async (_, paidMinor) => {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const bakkal = { code: 'CAN', name: 'Can', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', bakkal);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Gelir vergisi' });
  const view = () => owner.call('ofis.donemIsleri', {});
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: (await view()).candidates });
  await owner.call('ofis.beyanKaydet', {
    companyId,
    workItemId: items[0]?.id ?? '',
    state: 'odendi',
    sentOn: '2026-03-20',
    officialRef: 'T-1',
    accrualMinor: 1_000_00,
    paidOn: '2026-03-20',
    paidMinor,
    evidenceRef: 'Dekont',
  });
  const { summary, items: works } = await view();
  expect(summary.pendingTax.value).toBe('0');
  // The client was recorded without people, so the two issues about them are expected. Any further
  // code would mean that the payment was misjudged.
  expect(works.map(({ issues }) => issues.map(({ code }) => code))).toEqual([
    ['sorumlu_yok', 'kontrol_eden_yok'],
  ]);
});

/** An office's client who owes income tax, after both of its halves were due. */
async function soleTrader() {
  // On 20 July 2026 March's half lies behind and July's day is near. The client has no people on
  // record, which adds issues about them to his work.
  const core = await testCore({ now: '2026-07-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  // A person and not a company: that is why the income tax brings work here, one item in March and
  // one in July, while it brings none in office().
  const can = { code: 'CAN', name: 'Can', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', can);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Gelir vergisi' });
  return { owner, companyId };
}

// The tax of 40,000 makes halves of 20,000, and the slip of 41,189.50 adds 1,189.50 of duty. A
// payment of 10,000 leaves 10,000 + 1,189.50 = 11,189.50. Once the half of 20,000 is paid the duty
// isn't asked for any more, and paying it as well leaves zero, too.
test.each([
  [10_000_00, 11_189_50],
  [20_000_00, 0],
  [21_189_50, 0],
])('the stamp duty stays open with the first half until that is paid: %i leaves %i', async (...row) => {
  const [paidMinor, leftMinor] = row;
  const { owner, companyId } = await soleTrader();
  const tax = { kind: 'diger', note: 'Gelir vergisi', periodLabel: '2025', status: 'verildi' } as const;
  const filed = { companyId, filedAt: '2026-03-20', totals: { odenecekMinor: 40_000_00 } };
  await owner.call('beyanname.kaydet', { ...tax, ...filed });
  const from = '2026-03-01';
  const { candidates } = await owner.call('ofis.donemIsleri', { from });
  // The first item is March's half, on which the slip for the whole year is written.
  const [march] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const paid = { state: 'odendi', paidOn: '2026-03-31', paidMinor, evidenceRef: 'Dekont' } as const;
  const sent = { sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor: 41_189_50 };
  await owner.call('ofis.beyanKaydet', { companyId, workItemId: march?.id ?? '', ...sent, ...paid });
  expect((await owner.call('ofis.donemIsleri', { from })).items[0]?.openMinor).toBe(leftMinor);
});

// The return tells 18,000 and the slip 19,963.20. The difference isn't stated anywhere else, so
// the slip has to decide: after 10,000 it leaves 9,963.20. Going by the return would leave 8,000.
test.each([
  [10_000_00, 9_963_20],
  [19_963_20, 0],
])(
  'the stamp duty on wages that no return tells is on its slip: %i of 19.963,20 leaves %i',
  async (...row) => {
    const [paidMinor, leftMinor] = row;
    const { owner, of, view } = await office();
    const { companyId } = of;
    await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
    const { candidates } = await view();
    // Premiums aren't among this client's obligations, but VAT is, so the withholding work is
    // picked by its title.
    const withheld = candidates.filter(({ title }) => title.startsWith('Muhtasar'));
    const [work] = (await owner.call('ofis.takvimdenIsOlustur', { items: withheld })).items;
    const filed = {
      kind: 'muhtasar',
      periodLabel: '2026-02',
      status: 'verildi',
      filedAt: '2026-03-19',
    } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 18_000_00 } });
    const sent = { sentOn: '2026-03-19', officialRef: 'T-1', accrualMinor: 19_963_20 };
    const paid = { state: 'odendi', paidOn: '2026-03-20', paidMinor, evidenceRef: 'Dekont' } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId: work?.id ?? '', ...sent, ...paid });
    expect((await view()).items[0]?.openMinor).toBe(leftMinor);
  },
);

// No slip is on record, so the duty of 791 can just be inferred from what was paid. 50,791 leaves
// a round 40,000 of 90,791. 45,395.50 is exactly half of 90,791, so the other half is left. 50,000
// doesn't show any duty, so the rest is counted from the tax alone, with an odd tax as well:
// 87,345.67 less 50,000.
test.each([
  ['a round rest', 90_000_00, 50_791_00, '40000'],
  ['a second half', 90_000_00, 45_395_50, '45395.5'],
  ['what the tax lacks', 90_000_00, 50_000_00, '40000'],
  ['what an odd tax lacks', 87_345_67, 50_000_00, '37345.67'],
])('of a slip that nobody has written a part leaves %s', async (_, odenecekMinor, amountMinor, left) => {
  const { owner, of, view } = await office();
  const { companyId } = of;
  const vat = { companyId, kind: 'kdv1', periodLabel: '2026-02', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...vat, filedAt: '2026-03-18', totals: { odenecekMinor } });
  const payment = { companyId, kind: 'odeme', source: 'vergi', title: 'Şubat KDV', amountMinor } as const;
  const { id, version } = await owner.call('cashflowItems.create', { ...payment, dueDate: '2026-03-20' });
  const paid = { companyId, id, version, status: 'gerceklesti', reason: 'Ödendi' } as const;
  await owner.call('cashflowItems.setStatus', paid);
  const { pendingTax } = (await view()).summary;
  // Because the duty is a guess in these cases, the note beside the figure has to speak of it.
  expect([pendingTax.value, pendingTax.note]).toEqual([left, expect.stringContaining('damga vergisi')]);
});

// Filed on 10 April instead of 30 March, the slip is 2,351 above the tax of 84,300. For a late
// return this surplus is owed with it, so the pending sum is the slip's and not the return's.
test('the slip of a return that was filed late is to pay with its surcharge', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { companyId } = of;
  const { march } = await createWork();
  core.setNow('2026-04-10T09:00:00.000Z');
  const filed = { kind: 'kdv1', periodLabel: '2026-02', status: 'verildi', filedAt: '2026-04-10' } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 84_300_00 } });
  const sent = { sentOn: '2026-04-10', officialRef: 'T-1', accrualMinor: 86_651_00 };
  await owner.call('ofis.beyanKaydet', { companyId, workItemId: march.id, state: 'gonderildi', ...sent });
  expect((await view('2026-03-10')).summary.pendingTax.value).toBe('86651');
});

// The return tells zero, but its slip asks for 791. The case follows that sum through the summary,
// the plan and the payment; a rule that stopped at a tax of zero would lose it at each of them.
test('a return without a tax leaves the stamp duty on its slip to pay', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { companyId } = of;
  const { march } = await createWork();
  const filed = { kind: 'kdv1', periodLabel: '2026-02', status: 'verildi', filedAt: '2026-03-20' } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 0 } });
  const sent = { sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor: 791_00 };
  await owner.call('ofis.beyanKaydet', { companyId, workItemId: march.id, state: 'gonderildi', ...sent });
  const pending = async () => (await view('2026-03-10')).summary.pendingTax.value;
  expect(await pending()).toBe('791');
  const planned = { calendarId: march.calendarId ?? '', dueDate: '2026-03-30', currency: 'TRY' };
  const item = await owner.call('uyum.takvimPlanaEkle', { companyId, ...planned, amountMinor: 791_00 });
  const { lines } = await owner.call('cashPlan.get', { companyId });
  // The planned line keeps the slip's sum although the return itself says that there is nothing to
  // pay.
  expect(lines.find(({ date }) => date === '2026-03-30')?.amountMinor).toBe(791_00);
  core.setNow('2026-03-30T09:00:00.000Z');
  await owner.call('cashflowItems.setStatus', { ...item, companyId, status: 'gerceklesti' });
  expect(await pending()).toBe('0');
});

// The office has noted 2,000 of 5,000, and the cash plan has payments of 2,000. Two days apart
// they may be the same money, so it counts once and 3,000 is left. A title with "2. taksit" says
// that it is another payment, which leaves 1,000. With two in the plan, one is the office's own
// and the other counts besides, again 1,000.
test.each<[string, [string, string][], string, string]>([
  ['may be the office’s own', [['Şubat KDV', '2026-03-19']], '2026-03-17', '3000'],
  ['names itself the second', [['Şubat KDV 2. taksit', '2026-03-19']], '2026-03-17', '1000'],
  [
    'stands beside the one that the office has noted',
    [
      ['Şubat KDV', '2026-03-17'],
      ['Şubat KDV', '2026-03-19'],
    ],
    '2026-03-19',
    '1000',
  ],
])('of 5.000 a payment of 2.000 that %s', async (_, payments, paidOn, left) => {
  const { owner, of, view, createWork } = await office();
  const { march } = await createWork();
  const { companyId } = of;
  const sent = { state: 'odendi', sentOn: '2026-03-16', officialRef: 'T-1', evidenceRef: 'Dekont' } as const;
  // Slip and noted payment are equal in the three rows; the day of the note and the plan's
  // payments are what varies.
  const paid = { ...sent, accrualMinor: 5_000_00, paidMinor: 2_000_00, paidOn };
  await owner.call('ofis.beyanKaydet', { ...of, ...paid, workItemId: march.id });
  for (const [title, settledOn] of payments) {
    const payment = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: settledOn } as const;
    const item = await owner.call('cashflowItems.create', { ...payment, amountMinor: 2_000_00 });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn });
  }
  expect((await view()).summary.pendingTax.value).toBe(left);
});

// A debt can be known from a return, from a work item or from both. It starts with returns alone,
// then work is opened for the same periods, and the sum has to remain 30,000. Adding both sources
// would double it.
test('a declared tax is pending once, whether or not somebody has opened its work', async () => {
  const core = await testCore({ now: '2025-10-24T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  // Bora isn't a client, so its 99,000 must stay out of the office's figure.
  const { id: other } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const filed = { periodLabel: '2025-09', status: 'verildi', filedAt: '2025-10-22' } as const;
  for (const [of, kind, odenecekMinor] of [
    [companyId, 'kdv1', 10_000_00],
    [companyId, 'muhtasar', 20_000_00],
    [other, 'kdv1', 99_000_00],
  ] as const)
    await owner.call('beyanname.kaydet', { companyId: of, kind, ...filed, totals: { odenecekMinor } });
  const pending = async () => {
    const { value, status, note } = (await owner.call('ofis.donemIsleri', {})).summary.pendingTax;
    return [value, status, note];
  };
  expect(await pending()).toEqual(['30000', 'kesin', expect.anything()]);
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2025-10-31' });
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  const muhtasar = { title: 'Muhtasar', periodLabel: '2025-09', dueDate: '2025-10-24' };
  // This work is typed in by hand, so it has no calendar id. Title and period have to tie it to
  // the withholding return.
  const { id: workItemId } = await owner.call('ofis.isKaydet', { companyId, clientId, ...muhtasar });
  const sent = { state: 'gonderildi', sentOn: '2025-10-22', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { companyId, workItemId, ...sent, accrualMinor: 20_000_00 });
  expect(await pending()).toEqual(['30000', 'kesin', expect.anything()]);
  // Of an old one most often just the payment isn't recorded.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    ...filed,
    periodLabel: '2025-06',
    totals: { odenecekMinor: 5_000_00 },
  });
  // The unpaid return of June isn't added to the sum. It turns the figure into a partial one, and
  // the note gives its count and amount.
  expect(await pending()).toEqual(['30000', 'kismi', expect.stringContaining('1 verginin (5.000,00')]);
});

test('the second half of an income tax is pending until it is paid', async () => {
  const { owner, companyId } = await soleTrader();
  const view = (from?: string) => owner.call('ofis.donemIsleri', { from });
  const { candidates } = await view('2026-03-01');
  const [march, july] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const paid = { state: 'odendi', sentOn: '2026-03-20', officialRef: 'T-1', evidenceRef: 'Dekont' } as const;
  await owner.call('ofis.beyanKaydet', {
    ...paid,
    companyId,
    workItemId: march?.id ?? '',
    paidOn: '2026-03-20',
    accrualMinor: 1_000_01,
    paidMinor: 500_01,
  });
  const pending = async () => (await view()).summary.pendingTax.value;
  expect(await pending()).toBe('500');
  const payment = { companyId, calendarId: july?.calendarId ?? '', dueDate: '2026-07-31', currency: 'TRY' };
  // The second half is paid through the cash plan and not noted by the office, so the two halves
  // are settled in different places.
  const item = await owner.call('uyum.takvimPlanaEkle', { ...payment, amountMinor: 500_00 });
  await owner.call('cashflowItems.setStatus', { ...item, companyId, status: 'gerceklesti' });
  expect(await pending()).toBe('0');
});

// March's slip may be for the whole year or for one half, and what was paid beyond the first half
// may be July's or stamp duty. Of 8,000 the surplus of 3,000 lowers July to 2,000. Of 6,189.50 the
// surplus of 1,189.50 is the duty, so July keeps its 5,000. A slip of 5,791, fully paid, is one
// half with its duty, and July is untouched.
test.each([
  [10_000_00, 10_000_00, '0'],
  [10_000_00, 5_000_00, '5000'],
  [10_000_00, 8_000_00, '2000'],
  [10_000_00, 6_189_50, '5000'],
  // With the stamp duties on the slip.
  [10_791_00, 10_791_00, '0'],
  [5_791_00, 5_791_00, '5000'],
])(
  'an income tax written as %d, of which %d was paid in March, owes %s of the half that is written in July',
  async (...row) => {
    const [accrualMinor, paidMinor, owed] = row;
    const { owner, companyId } = await soleTrader();
    const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
    const [march, july] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
    const sent = { companyId, sentOn: '2026-03-20', officialRef: 'T-1' };
    const paid = { state: 'odendi', paidOn: '2026-03-20', paidMinor, evidenceRef: 'Dekont' } as const;
    const ofYear = { ...sent, ...paid, workItemId: march?.id ?? '', accrualMinor };
    await owner.call('ofis.beyanKaydet', ofYear);
    // July's half has a slip of its own, so what is owed there doesn't rest on halving the year.
    const half = {
      ...sent,
      state: 'gonderildi',
      workItemId: july?.id ?? '',
      accrualMinor: 5_000_00,
    } as const;
    await owner.call('ofis.beyanKaydet', half);
    expect((await owner.call('ofis.donemIsleri', {})).summary.pendingTax.value).toBe(owed);
  },
);

// The same payment of 6,189.50 beside two ways of writing the slip, without the duty or with it.
// July has no slip here, so its half comes from the year: 5,000 in both cases.
test.each([10_000_00, 11_189_50])(
  'stamp duties that were paid in March pay nothing of July’s half, of a year written as %d',
  async (accrualMinor) => {
    const { owner, companyId } = await soleTrader();
    const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
    const [march] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
    const sent = { companyId, workItemId: march?.id ?? '', sentOn: '2026-03-20', officialRef: 'T-1' };
    const paid = { state: 'odendi', paidOn: '2026-03-20', evidenceRef: 'Dekont' } as const;
    await owner.call('ofis.beyanKaydet', { ...sent, ...paid, accrualMinor, paidMinor: 6_189_50 });
    expect((await owner.call('ofis.donemIsleri', {})).summary.pendingTax.value).toBe('5000');
  },
);

// This kind of return has no tax of its own; just the note tells which one it is. The wording may
// hold a year, a name or merely the rent income, and the return still has to be matched to the
// income tax.
test.each(['2025 yılı gelir vergisi (kira)', 'Can Demir gelir vergisi', 'Kira geliri beyannamesi'])(
  'a return noted as “%s” tells the income tax',
  async (note) => {
    const { owner, companyId } = await soleTrader();
    // The range ends in March, so July's half gets no work.
    const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01', to: '2026-03-31' });
    await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
    const filed = { companyId, kind: 'diger', periodLabel: '2025', status: 'verildi' } as const;
    const totals = { odenecekMinor: 100_000_00 };
    await owner.call('beyanname.kaydet', { ...filed, note, filedAt: '2026-03-25', totals });
    // The summary holds 50,000 for each half, together the 100,000 of the return, and March's item
    // shows the day of filing.
    const { summary, items } = await owner.call('ofis.donemIsleri', {});
    // Nobody has opened July's work, but its half is declared, too.
    expect([summary.pendingTax.value, items[0]?.declaredOn]).toEqual(['100000', '2026-03-25']);
  },
);

// Half of 10,000 was paid, 5,000. After the correction to 8,600 a half is 4,300, so 700 of it was
// too much. That carries over: 4,300 less 700 leaves 3,600 for July.
test('what was paid too much of a first half, before a correction lowered the tax, pays the second', async () => {
  const { owner, companyId } = await soleTrader();
  const filed = { companyId, kind: 'diger', periodLabel: '2025', status: 'verildi' } as const;
  const declare = (filedAt: string, odenecekMinor: number) =>
    owner.call('beyanname.kaydet', { ...filed, note: 'Gelir vergisi', filedAt, totals: { odenecekMinor } });
  await declare('2026-03-25', 10_000_00);
  const title = 'Gelir vergisi 1. taksit';
  const half = { companyId, kind: 'odeme', title, dueDate: '2026-03-31', amountMinor: 5_000_00 } as const;
  const item = await owner.call('cashflowItems.create', half);
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-03-31' });
  await declare('2026-05-12', 8_600_00);
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Gelir vergisi', month: 7 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([3_600_00]);
});

// The first half of 200,000 is paid on 15 April with 3,700 more. As it was late, the surplus is a
// surcharge, unlike a surplus paid in time, and July stays at 200,000. This has to hold whether
// the amount comes from the return or from a slip, with or without 1,189.50 of duty.
test.each([
  ['the return tells', 'beyanname', 203_700_00, 200_000_00],
  ['the office alone tells', 'ofis', 203_700_00, 200_000_00],
  ['the office alone tells with its stamp duty', 'ofis', 204_889_50, 200_000_00],
])('the surcharge on a late first half of a tax that %s pays nothing of the second', async (...row) => {
  const [, by, amountMinor, secondMinor] = row;
  const { owner, companyId } = await soleTrader();
  const totals = { odenecekMinor: 400_000_00 };
  const filed = { companyId, kind: 'diger', periodLabel: '2025', note: 'Gelir vergisi' } as const;
  if (by === 'beyanname') await owner.call('beyanname.kaydet', { ...filed, status: 'verildi', totals });
  else {
    const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
    const [march] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
    // Gives 400,000, or 401,189.50 in the row whose payment includes the duty.
    const accrualMinor = 400_000_00 + (amountMinor - 203_700_00);
    const sent = { state: 'gonderildi', sentOn: '2026-03-25', officialRef: 'T-1', accrualMinor } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId: march?.id ?? '', ...sent });
  }
  const half = { companyId, kind: 'odeme', title: 'Gelir vergisi 1. taksit', dueDate: '2026-04-15' } as const;
  const item = await owner.call('cashflowItems.create', { ...half, amountMinor });
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: '2026-04-15' });
  // July's line is read from the tax calendar, where the surcharge would show as a lower second
  // half.
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Gelir vergisi', month: 7 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([secondMinor]);
});

// After the correction to 12,000 each half is 6,000. March has 5,000, so 1,000 is missing there.
// The payment of 7,000 in July is 6,000 for its own half and 1,000 for March, so it has to be
// split over the two items.
test('one payment in July for the second half and what a correction added to the first pays both', async () => {
  const { owner, companyId } = await soleTrader();
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
  const works = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const declare = (filedAt: string, odenecekMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'diger',
      periodLabel: '2025',
      note: 'Gelir vergisi',
      status: 'verildi',
      filedAt,
      totals: { odenecekMinor },
    });
  // Writes the paid sum as the slip, too. For July that gives a slip of 7,000, more than the half,
  // as it includes March's rest.
  const pay = (index: number, paidOn: string, paidMinor: number) => {
    const sent = { companyId, workItemId: works[index]?.id ?? '', sentOn: '2026-03-25', officialRef: 'T-1' };
    const paid = {
      state: 'odendi',
      paidOn,
      paidMinor,
      accrualMinor: paidMinor,
      evidenceRef: 'Dekont',
    } as const;
    return owner.call('ofis.beyanKaydet', { ...sent, ...paid });
  };
  await declare('2026-03-25', 10_000_00);
  await pay(0, '2026-03-31', 5_000_00);
  await declare('2026-05-12', 12_000_00);
  await pay(1, '2026-07-20', 7_000_00);
  const { summary, items } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
  expect([summary.pendingTax.value, ...items.map(({ openMinor }) => openMinor)]).toEqual(['0', 0, 0]);
  const march = await owner.call('uyum.takvim', { companyId, taxType: 'Gelir vergisi', month: 3 });
  // The tax calendar must agree that March is covered, though its rest was noted on July's work.
  expect(march.items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0]);
});

// No return and no slip for March exist here; the client's payment of 5,000 is what is known. July
// has a slip of 5,000, of which the office pays 2,000 and the client 3,000.
test('an income tax whose halves the client and the office pay is owed half by half', async () => {
  const { owner, companyId } = await soleTrader();
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
  const [march, july] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  // The client's way of paying: planned on the work's calendar day and then marked as made.
  const pay = async (work: typeof march, amountMinor: number) => {
    const plan = { companyId, calendarId: work?.calendarId ?? '', dueDate: work?.dueDate ?? '' };
    const item = await owner.call('uyum.takvimPlanaEkle', { ...plan, amountMinor, currency: 'TRY' });
    await owner.call('cashflowItems.setStatus', { ...item, companyId, status: 'gerceklesti' });
  };
  const pending = async () => (await owner.call('ofis.donemIsleri', {})).summary.pendingTax.value;
  await pay(march, 5_000_00);
  const sent = { companyId, sentOn: '2026-07-20', officialRef: 'T-1', accrualMinor: 5_000_00 } as const;
  const half = { ...sent, workItemId: july?.id ?? '' };
  const { id, version } = await owner.call('ofis.beyanKaydet', { ...half, state: 'gonderildi' });
  // March's payment must not be used for July's slip, although the sums are equal.
  expect(await pending()).toBe('5000');
  const paid = { state: 'odendi', paidOn: '2026-07-20', paidMinor: 2_000_00, evidenceRef: 'Dekont' } as const;
  await owner.call('ofis.beyanKaydet', { ...half, ...paid, id, version });
  await pay(july, 3_000_00);
  expect(await pending()).toBe('0');
});

// The slip was 101,189.50, with 1,189.50 of duty. Paid whole, 100,000 counts against the corrected
// 112,000 and leaves 12,000. Paid by half, 50,000 counts and 62,000 is left, of both halves
// together. Counting the duty as tax would make each figure 1,189.50 too small.
test.each([
  ['whole', 100_000_00, '12000'],
  ['by half', 50_000_00, '62000'],
])(
  'stamp duty that was paid in March with an income tax, %s, pays nothing of its correction',
  async (_, taxMinor, left) => {
    const { owner, companyId } = await soleTrader();
    const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-01' });
    const [march] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
    const filed = {
      companyId,
      kind: 'diger',
      periodLabel: '2025',
      note: 'Gelir vergisi',
      status: 'verildi',
    } as const;
    const declare = (filedAt: string, odenecekMinor: number) =>
      owner.call('beyanname.kaydet', { ...filed, filedAt, totals: { odenecekMinor } });
    await declare('2026-03-25', 100_000_00);
    const slip = { officialRef: 'T-1', accrualMinor: 101_189_50, paidMinor: taxMinor + 1_189_50 };
    const days = { sentOn: '2026-03-25', paidOn: '2026-03-31' };
    const paid = { ...slip, ...days, state: 'odendi', evidenceRef: 'Dekont' } as const;
    await owner.call('ofis.beyanKaydet', { ...paid, companyId, workItemId: march?.id ?? '' });
    await declare('2026-05-12', 112_000_00);
    expect((await owner.call('ofis.donemIsleri', {})).summary.pendingTax.value).toBe(left);
  },
);

// Of 10,000 the office paid 4,000 and the client 6,000. The two are different payments, so they
// add up. The tax then rises to 12,000 and falls to 9,000, and what is pending is 2,000 and then
// 0. The correction is recorded once as a return and once just in the office's slip.
test.each(['the company', 'only the office'])(
  'a tax whose two parts the client and the office had paid owes only what a correction adds, recorded by %s',
  async (by) => {
    const { core, owner, of, view, createWork } = await office();
    const { march } = await createWork();
    const { companyId } = of;
    core.setNow('2026-04-02T09:00:00.000Z');
    const paid = {
      companyId,
      workItemId: march.id,
      state: 'odendi',
      sentOn: '2026-03-20',
      officialRef: 'T-1',
      paidOn: '2026-03-30',
      paidMinor: 4_000_00,
      evidenceRef: 'Dekont',
    } as const;
    let filing = await owner.call('ofis.beyanKaydet', { ...paid, accrualMinor: 10_000_00 });
    // In the second row the filing is replaced by what the save returns, as the next correction
    // needs its version.
    const declare = async (odenecekMinor: number) => {
      if (by === 'the company')
        await owner.call('beyanname.kaydet', {
          companyId,
          kind: 'kdv1',
          periodLabel: '2026-02',
          status: 'verildi',
          totals: { odenecekMinor },
        });
      else filing = await owner.call('ofis.beyanKaydet', { ...filing, accrualMinor: odenecekMinor });
    };
    await declare(10_000_00);
    // The client's part is paid on 2 April, after the due day, and is still counted in full.
    const plan = { companyId, calendarId: march.calendarId ?? '', dueDate: '2026-04-02', currency: 'TRY' };
    const item = await owner.call('uyum.takvimPlanaEkle', { ...plan, amountMinor: 6_000_00 });
    await owner.call('cashflowItems.setStatus', { ...item, companyId, status: 'gerceklesti' });
    const pending = async () => (await view()).summary.pendingTax.value;
    expect(await pending()).toBe('0');
    await declare(12_000_00);
    expect(await pending()).toBe('2000');
    await declare(9_000_00);
    expect(await pending()).toBe('0');
  },
);

// The first correction adds 500, which the client and the office pay with 250 each. After the
// second correction to 8,000 just the new 500 may be open. Taking the two equal payments of 250
// for one would leave 750.
test('what a first correction added and the client and the office paid by half isn’t owed after a second one', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february } = await createWork();
  const { companyId } = of;
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  const declare = (filedAt: string, odenecekMinor: number) =>
    owner.call('beyanname.kaydet', { ...filed, filedAt, totals: { odenecekMinor } });
  const pay = async (settledOn: string, amountMinor: number) => {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Ocak 2026 KDV' } as const;
    // The title names January, so these payments are counted for that month although they lie on
    // days in March.
    const payment = await owner.call('cashflowItems.create', { ...fields, dueDate: settledOn, amountMinor });
    await owner.call('cashflowItems.setStatus', {
      ...payment,
      status: 'gerceklesti',
      settledOn,
      reason: null,
    });
  };
  core.setNow('2026-04-10T09:00:00.000Z');
  await declare('2026-02-20', 7_000_00);
  await pay('2026-03-02', 7_000_00);
  await declare('2026-03-10', 7_500_00);
  await pay('2026-03-12', 250_00);
  const sent = { ...of, workItemId: february.id, sentOn: '2026-03-10', officialRef: 'T-1' } as const;
  const paid = { paidOn: '2026-03-16', paidMinor: 250_00, evidenceRef: 'Dekont' } as const;
  await owner.call('ofis.beyanKaydet', { ...sent, ...paid, state: 'odendi', accrualMinor: 7_500_00 });
  await declare('2026-04-10', 8_000_00);
  expect((await view()).summary.pendingTax.value).toBe('500');
});

// The client pays 15,000 for both taxes in one sum and the office 3,000 for one of them: 18,000 in
// all, which is 10,000 + 8,000. If the office's part were thought to be contained in the client's
// payment, 3,000 would seem to be owed.
test('what the office has paid isn’t taken from the client’s payment for several taxes', async () => {
  const { core, owner, of, view } = await office();
  const { companyId } = of;
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: (await view()).candidates });
  core.setNow('2026-03-30T09:00:00.000Z');
  const filed = { companyId, periodLabel: '2026-02', status: 'verildi', filedAt: '2026-03-24' } as const;
  await owner.call('beyanname.kaydet', { ...filed, kind: 'muhtasar', totals: { odenecekMinor: 8_000_00 } });
  await owner.call('beyanname.kaydet', { ...filed, kind: 'kdv1', totals: { odenecekMinor: 10_000_00 } });
  const both = { companyId, kind: 'odeme', source: 'vergi', title: 'KDV ve muhtasar' } as const;
  const item = { ...both, dueDate: '2026-03-28', amountMinor: 15_000_00 };
  const { id, version } = await owner.call('cashflowItems.create', item);
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  await owner.call('ofis.beyanKaydet', {
    companyId,
    workItemId: items.find(({ taxType }) => taxType === 'Muhtasar')?.id ?? '',
    state: 'odendi',
    sentOn: '2026-03-24',
    officialRef: 'T-1',
    accrualMinor: 8_000_00,
    paidOn: '2026-03-26',
    paidMinor: 3_000_00,
    evidenceRef: 'Dekont',
  });
  expect((await view()).summary.pendingTax.value).toBe('0');
});

// The payment of 10,000 equals 6,000 + 4,000 and is used up by that. When the second return rises
// to 4,900, its 900 must be open, even though the old payment has no single tax to its name.
test('one payment for several taxes pays nothing of what a later correction adds to one of them', async () => {
  const { core, owner, of, view } = await office();
  const { companyId } = of;
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: (await view()).candidates });
  const declare = (kind: 'kdv1' | 'muhtasar', filedAt: string, odenecekMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel: '2026-02',
      status: 'verildi',
      filedAt,
      totals: { odenecekMinor },
    });
  await declare('kdv1', '2026-03-20', 6_000_00);
  await declare('muhtasar', '2026-03-20', 4_000_00);
  core.setNow('2026-04-10T09:00:00.000Z');
  // The title is the same for both payments. The second one is tied to its tax by the calendar id,
  // without which it could be for either.
  const pay = async (dueDate: string, amountMinor: number, calendarId?: string) => {
    const payment = { companyId, kind: 'odeme', source: 'vergi', title: 'Vergiler', calendarId } as const;
    const item = await owner.call('cashflowItems.create', { ...payment, dueDate, amountMinor });
    const settled = { companyId, status: 'gerceklesti', settledOn: dueDate } as const;
    await owner.call('cashflowItems.setStatus', { ...item, ...settled });
  };
  const pending = async () => (await view()).summary.pendingTax.value;
  await pay('2026-03-27', 10_000_00);
  expect(await pending()).toBe('0');
  await declare('muhtasar', '2026-04-08', 4_900_00);
  expect(await pending()).toBe('900');
  await pay('2026-04-10', 900_00, items.find(({ taxType }) => taxType === 'Muhtasar')?.calendarId ?? '');
  expect(await pending()).toBe('0');
});

// A return for a quarter shows how the client files: January and February then have no return of
// their own, since March's covers them. Work that was opened before doesn't vanish but is marked
// as none of the office's concern.
test('who files by the quarter is asked for no return of its first two months', async () => {
  const { core, owner, of, view, createWork } = await office();
  await createWork();
  const declare = (periodLabel: string) =>
    owner.call('beyanname.kaydet', {
      companyId: of.companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      filedAt: '2026-01-28',
      totals: { odenecekMinor: 0 },
    });
  const { companyId } = of;
  /** Home and the tax calendar. */
  const asked = async () => {
    const views = [
      await owner.call('genelbakis.ozet', { companyId }),
      await owner.call('uyum.takvim', { companyId }),
    ];
    return views.map((view) => JSON.stringify(view).includes('"KDV Beyannamesi ve ödemesi · Şubat 2026'));
  };
  // Before any return is on record, monthly filing is assumed and February's line is shown in
  // both.
  expect(await asked()).toEqual([true, true]);
  await declare('2025-Q4');
  expect(await asked()).toEqual([false, false]);
  // The calendar says what it leaves out: two months in each of four quarters make eight lines.
  const { suzgec } = await owner.call('uyum.takvim', { companyId });
  expect(suzgec?.aciklama).toContain('(KDV) çeyreğin ilk iki ayının 8 satırı');
  core.setNow('2026-04-10T09:00:00.000Z');
  // Both items, January's and February's, have lost their phase, although their days have passed
  // by 10 April.
  expect((await view()).items.map(({ phase, issues }) => [phase, issues[0]?.code])).toEqual([
    [null, 'ofis_disi'],
    [null, 'ofis_disi'],
  ]);
  // One that files by the month again is late with the next.
  await declare('2026-01');
  // With a return for January alone the client files by the month again. January's item is done
  // and February's is late.
  expect((await view()).items.map(({ phase }) => phase)).toEqual(['gecikmis']);
});

// The obligation's own wording outweighs what the last return suggests: "3 aylık" after a monthly
// return gives the quarter's day alone, "Aylık" after a quarterly one gives three. In the last row
// the premiums win, since staff has to be declared each month, whatever the wording of the
// withholding tax.
test.each([
  [['3 aylık KDV'], 'kdv1', '2025-12', ['2026-04-28']],
  [['Aylık KDV'], 'kdv1', '2025-Q4', ['2026-03-02', '2026-03-30', '2026-04-28']],
  [['Üç ayda bir muhtasar'], 'muhtasar', '2025-12', ['2026-04-27']],
  [['3 aylık muhtasar', 'SGK'], 'muhtasar', '2025-12', ['2026-02-26', '2026-03-26', '2026-04-27']],
] as const)('a client with the obligations %j has after the %s return of %s work on %j', async (...row) => {
  const [taxTypes, kind, periodLabel, days] = row;
  const core = await testCore({ now: '2026-02-02T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  for (const taxType of taxTypes) await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  await owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals: {} });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-02-02', to: '2026-04-30' });
  // The filter keeps the returns and drops days that are for payments alone.
  const returns = candidates.filter(({ title }) => title.includes('Beyan'));
  expect(returns.map(({ dueDate }) => dueDate)).toEqual(days);
});

// The change is recorded on 2 February 2026 and holds from January on, the start of that quarter.
// So the last quarter of 2025 is still filed in the old way: one return in January, or one for
// each of its months. After that the new way applies, which for the change to quarters leaves no
// return before April.
test.each([
  ['3 aylık KDV', 'KDV', 'kdv1', ['2025-10-28', '2026-01-28', '2026-03-02', '2026-03-30']],
  ['aylık KDV', '3 aylık KDV', 'kdv1', ['2025-10-28', '2025-11-28', '2025-12-29', '2026-01-28']],
  [
    '3 aylık muhtasar',
    'aylık muhtasar',
    'muhtasar',
    ['2025-10-27', '2026-01-26', '2026-02-26', '2026-03-26'],
  ],
] as const)('%s that becomes %s does so from its quarter on', async (before, after, kind, days) => {
  const core = await testCore({ now: '2025-09-01T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  const tax = await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: before });
  // The old obligation was recorded in September, so the days since October fall under it and can
  // be offered in hindsight.
  core.setNow('2026-02-02T09:00:00.000Z');
  const last = { kind, periodLabel: '2025-Q2', status: 'verildi', totals: {} } as const;
  await owner.call('beyanname.kaydet', { companyId, ...last });
  await owner.call('ofis.yukumlulukKaydet', { ...tax, taxType: after });
  // Premiums are added for the withholding row, which has monthly returns after the change.
  if (kind === 'muhtasar') await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'SGK' });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2025-10-01', to: '2026-03-31' });
  const returns = candidates.filter(({ title }) => title.includes('Beyan'));
  expect(returns.map(({ dueDate }) => dueDate)).toEqual(days);
});

// The quarterly return of December lets January's monthly one rest, so nothing is offered at
// first. Premiums bring it back, and from then on the wording of the withholding obligation,
// quarterly or monthly, must make no difference.
test('who hires staff after quarterly returns files each month, also where his tax waits for the quarter', async () => {
  const core = await testCore({ now: '2026-02-02T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  const last = { kind: 'muhtasar', periodLabel: '2025-Q4', status: 'verildi', totals: {} } as const;
  await owner.call('beyanname.kaydet', { companyId, ...last });
  const tax = await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Muhtasar' });
  // Counts the withholding returns offered in the default range from 2 February on.
  const view = async () => {
    const { candidates } = await owner.call('ofis.donemIsleri', {});
    return candidates.filter(({ title }) => title.includes('Muhtasar')).length;
  };
  expect(await view()).toBe(0);
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'SGK primi' });
  expect(await view()).toBe(1);
  const quarterly = await owner.call('ofis.yukumlulukKaydet', { ...tax, taxType: '3 aylık muhtasar' });
  expect(await view()).toBe(1);
  await owner.call('ofis.yukumlulukKaydet', { ...quarterly, taxType: 'aylık muhtasar' });
  expect(await view()).toBe(1);
});

// Who pays premiums for staff has to file withholding returns by the month, even if his last one
// was for a quarter. A payment in the cash plan shows it: one for January counts for both months
// looked at, one from the end of December for one of them, one from September for none. Bağ-Kur is
// the insurance of the self-employed and says nothing of staff.
test.each([
  ['Ocak SGK primi', '2026-03-02', 2],
  ['SGK primi', '2025-12-31', 1],
  ['SGK primi', '2025-09-30', 0],
  ['Bağ-Kur primi', '2026-03-02', 0],
])(
  'beside “%s” on %s %d returns of a quarter’s first months are asked for',
  async (title, dueDate, months) => {
    const { owner, of } = await office();
    const { companyId } = of;
    const last = { kind: 'muhtasar', periodLabel: '2025-Q4', status: 'verildi', totals: {} } as const;
    await owner.call('beyanname.kaydet', { companyId, ...last });
    await owner.call('cashflowItems.create', {
      companyId,
      kind: 'odeme',
      title,
      dueDate,
      amountMinor: 14_230_80,
    });
    const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
    const days = items.filter((item) => item.title.startsWith('Muhtasar')).map((item) => item.dueDate);
    // Of the calendar's lines just the days of January's and February's returns are counted, which
    // are the ones a quarterly filer is spared.
    expect(days.filter((day) => ['2026-02-26', '2026-03-26'].includes(day))).toHaveLength(months);
  },
);

// October and November were filed with a tax of zero and the quarter with 9,000: the months carry
// the premiums, the quarter the tax. The client therefore files each month, and the quarterly
// return must not be read as a sign that he doesn't.
test('who pays withheld tax by the quarter is asked for the months in which he declares his staff’s premiums', async () => {
  const { owner, of, view } = await office();
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
  const returns = [
    ['2025-10', 0],
    ['2025-11', 0],
    ['2025-Q4', 9_000_00],
  ] as const;
  for (const [periodLabel, odenecekMinor] of returns)
    await owner.call('beyanname.kaydet', {
      companyId: of.companyId,
      kind: 'muhtasar',
      periodLabel,
      status: 'verildi',
      filedAt: '2026-01-26',
      totals: { odenecekMinor },
    });
  const offered = (await view('2026-01-01')).candidates.filter(({ title }) => title.startsWith('Muhtasar'));
  expect(offered.map(({ dueDate }) => dueDate)).toEqual(['2026-02-26', '2026-03-26']);
});

// The first return has no tax and a slip of 791 that stays unpaid; the second is paid with 9,000.
// In May the alert has to tell the 791 and must not mention the other.
test('the stamp duty on the slip of a return without a tax is missed as a tax is', async () => {
  const { core, owner, of, createWork } = await office();
  const { companyId } = of;
  const { february, march } = await createWork();
  for (const [work, periodLabel, accrualMinor, paid] of [
    [february, '2026-01', 791_00, {}],
    [
      march,
      '2026-02',
      9_000_00,
      { state: 'odendi', paidOn: '2026-03-20', paidMinor: 9_000_00, evidenceRef: 'D-1' },
    ],
  ] as const) {
    // The first row has no payment, so its return is saved with zero.
    const totals = { odenecekMinor: paid.paidMinor ?? 0 };
    const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', totals } as const;
    await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-03-20' });
    const slip = { workItemId: work.id, sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor } as const;
    // The payment's fields are spread last, so they turn the state to paid in the second row.
    await owner.call('ofis.beyanKaydet', { companyId, state: 'gonderildi', ...slip, ...paid });
  }
  core.setNow('2026-05-20T09:00:00.000Z');
  await core.yonetim.alerts.scan();
  const { items } = await owner.call('bildirim.list', {});
  const told = items.filter(({ title }) => title.includes('vergisi ödenmemiş'));
  // Compares the sums in the alerts' texts, which shows both the number of alerts and the right
  // amount.
  expect(told.map(({ body }) => body?.match(/[\d.,]+ ₺/)?.[0])).toEqual(['791,00 ₺']);
});

// October was filed by itself, so this client files each month, and the return for the quarter
// can't stand for November as well. Of the two lines due after 15 November, October's has a return
// and November's has none.
test('the return of a quarter’s withheld tax stands for no month of one who files each month', async () => {
  const { owner, of } = await office();
  const { companyId } = of;
  for (const periodLabel of ['2025-10', '2025-Q4']) {
    const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', totals: {} } as const;
    await owner.call('beyanname.kaydet', filed);
  }
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2025 });
  const returns = items.filter(
    ({ title, dueDate }) => title.startsWith('Muhtasar') && dueDate > '2025-11-15',
  );
  expect(returns.map(({ filed }) => filed.length)).toEqual([1, 0]);
});

// Somebody can be given a client or a task just where he sees the company. An assignment that
// already exists survives the loss of that right, or each later edit of the record would be
// blocked.
test('a client’s work is offered and given only to who sees him, and whoever has it keeps it', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = async (code: string) => (await owner.call('companies.create', { code, name: code })).id;
  const [ada, bora] = [await company('ADA'), await company('BORA')];
  // This user sees Ada but not Bora.
  const { user } = await core.signedIn('personel', { allCompanies: false, companyIds: [ada] });
  const save = (companyId: string, fields = {}) =>
    owner.call('ofis.mukellefKaydet', { companyId, responsibleUserId: user.id, ...fields });
  await expect(save(bora)).rejects.toThrow('bu şirketi göremez');
  // The rule holds for the reviewer as for the responsible person.
  await expect(save(bora, { responsibleUserId: null, reviewerUserId: user.id })).rejects.toThrow('göremez');
  const { id, version } = await save(ada);
  // Takes his last company away behind the program's back. Saving Ada again with the same person
  // must still work.
  core.database.sqlite.prepare('DELETE FROM user_company_scope').run();
  expect(await save(ada, { id, version, contactName: 'Can' })).toMatchObject({ responsibleUserId: user.id });
  const task = { companyId: bora, title: 'Ara', assigneeUserId: user.id, dueDate: '2026-01-20' } as const;
  await expect(owner.call('tasks.create', { ...task, priority: 'normal' })).rejects.toThrow('göremez');
  // The task starts with the owner, for whom Ada is visible, and is then moved in the database to
  // the other user, so that he holds it without having been checked.
  const other = await owner.call('tasks.create', { ...task, companyId: ada, assigneeUserId: owner.user.id });
  core.database.sqlite.prepare('UPDATE tasks SET assignee_user_id = ?').run(user.id);
  // The update would move that task to Bora. Keeping the same assignee is no excuse here, because
  // the company is a new one.
  await expect(owner.call('tasks.update', { ...task, id: other.id, version: 1 })).rejects.toThrow('göremez');
});

// When a client leaves and his company is archived, his work and contracts go quiet, but 18,500 is
// still owed to the office. The open fee therefore stays in the list, while the paid one of 100
// isn't shown.
test("a former client's open fee stays the office's claim; all else of the archived company is silent", async () => {
  const { owner, of, createWork } = await office();
  await createWork();
  const contract = { title: 'Defter tutma', startsOn: '2026-02-01' };
  const { id: contractId } = await owner.call('ofis.sozlesmeKaydet', { ...of, ...contract });
  const fee = (label: string, amountMinor: number) =>
    owner.call('ofis.ucretKaydet', { ...of, contractId, label, amountMinor, dueOn: '2026-03-01' });
  const paid = await fee('Ocak', 100_00);
  await fee('Şubat', 18_500_00);
  await owner.call('ofis.tahsilatKaydet', {
    companyId: of.companyId,
    feeId: paid.id,
    amountMinor: 100_00,
    paidOn: '2026-03-02',
  });
  await owner.call('companies.archive', { id: of.companyId, version: 1, reason: 'Ayrıldı' });
  // The rule holds for the whole office and for the archived company when it is chosen.
  for (const companyId of [undefined, of.companyId])
    expect(await owner.call('ofis.sozlesmeAlacak', { companyId })).toMatchObject({
      fees: [
        { fee: { label: 'Şubat' }, openMinor: 18_500_00, companyName: 'Ada', contractTitle: 'Defter tutma' },
      ],
      summary: { receivable: { value: '18500' } },
      contracts: [],
    });
  expect((await owner.call('ofis.donemIsleri', {})).items).toEqual([]);
  // Listed on request, its work still counts for nothing.
  const { items, headline, summary } = await owner.call('ofis.donemIsleri', { includeArchived: true });
  // On request the two items are listed, but the portfolio counts as empty and the overdue figure
  // is null instead of zero, as there is nothing to count.
  expect([items.length, headline, summary.overdue.value]).toEqual([
    2,
    expect.stringContaining('henüz mükellef yok'),
    null,
  ]);
});

// Saves for an archived or closed company are normally refused, but money must still be taken in
// and mistakes in fees corrected. The case walks the balance: 18,500 less 8,000, a payment entered
// twice and put away, a fee lowered to 17,000, and the last 9,000.
test.each(['arsiv', 'kapali'] as const)(
  'a former client (%s) can still pay, and what he owes be put right',
  async (status) => {
    const { owner, of, setStatus } = await office();
    const { companyId } = of;
    const contract = { title: 'Defter tutma', startsOn: '2026-02-01' };
    const { id: contractId } = await owner.call('ofis.sozlesmeKaydet', { ...of, ...contract });
    const fee = { companyId, contractId, label: 'Şubat', amountMinor: 18_500_00, dueOn: '2026-03-01' };
    const { id: feeId, version } = await owner.call('ofis.ucretKaydet', fee);
    const leaving = { id: companyId, version: 1, reason: 'Ayrıldı' };
    if (status === 'arsiv') await owner.call('companies.archive', leaving);
    else await owner.call('companies.setStatus', { ...leaving, status });
    const pay = (amountMinor: number) =>
      owner.call('ofis.tahsilatKaydet', { companyId, feeId, amountMinor, paidOn: '2026-03-20' });
    const receivable = async () => (await owner.call('ofis.sozlesmeAlacak', {})).summary.receivable.value;

    await pay(8_000_00);
    const twice = await pay(8_000_00);
    // The second 8,000 was a mistake. Archived, it no longer counts: 18,500 less 8,000 is 10,500.
    await setStatus('tahsilat', twice, 'arsiv');
    expect(await receivable()).toBe('10500');
    await owner.call('ofis.ucretKaydet', { ...fee, id: feeId, version, amountMinor: 17_000_00 });
    // 17,000 less the one payment of 8,000.
    expect(await receivable()).toBe('9000');

    await pay(9_000_00);
    // With the archived records shown the sums stay the same, so the payment that was put away is
    // listed but not added.
    for (const includeArchived of [false, true])
      expect(await owner.call('ofis.sozlesmeAlacak', { includeArchived })).toMatchObject({
        billed: { value: '17000' },
        collected: { value: '17000' },
      });
  },
);

// The contract asks 5,000 a month from September on, and 6,000 is that with a tax of a fifth. One
// such fee leaves October to December without any. 24,000 is four times 6,000, so it covers the
// months up to December. With quarterly fees the first one covers September to November, and the
// next quarter isn't over on 10 January.
test.each([
  ['aylik', 6_000_00, '3 ücret girilmemiş (Ekim 2025–Aralık 2025)'],
  // Four months at once, with VAT.
  ['aylik', 24_000_00, 'Bekleyen alacak görünmüyor.'],
  ['uc_aylik', 6_000_00, 'Bekleyen alacak görünmüyor.'],
] as const)('a contract (%s) with one paid fee of %d since September', async (cycle, amountMinor, told) => {
  const core = await testCore({ now: '2025-09-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  const contract = { title: 'Defter', startsOn: '2025-09-01', feeMinor: 5_000_00, cycle };
  const { id: contractId } = await owner.call('ofis.sozlesmeKaydet', { companyId, clientId, ...contract });
  const fee = { companyId, contractId, label: 'Eylül ücreti', amountMinor, dueOn: '2025-09-30' };
  const { id: feeId } = await owner.call('ofis.ucretKaydet', fee);
  core.setNow('2026-01-10T09:00:00.000Z');
  await owner.call('ofis.tahsilatKaydet', { companyId, feeId, amountMinor, paidOn: '2025-09-30' });
  const { attention, next, summary } = await owner.call('ofis.sozlesmeAlacak', {});
  // The expected text may stand among the warnings or among the next steps, so both are searched.
  expect([...attention, ...next].join()).toContain(told);
  // Missing fees make the receivable an estimate, since more is owed than was entered.
  expect(summary.receivable.status).toBe(told.startsWith('3') ? 'tahmini' : 'kesin');
});

/**
 * The part of the message that tells of a newer contract that has begun while none was charged
 * from the old one.
 */
const RENEWED = 'başladı, bu sözleşmeden o günden beri ücret girilmedi';
// Each row gives the old contract's extra fields, the days of its fees and the messages that are
// expected. If charges stop when the new contract begins, the old one was probably replaced, and
// one hint takes the place of a missing fee for each month. An end date settles the matter without
// a hint. If charges go on beside the new contract, both are in force, and the lack of March's fee
// is a real one.
test.each<[string, old: object, charged: string[], told: string[]]>([
  ['the old one has no last day', {}, ['2026-12-31'], [RENEWED]],
  ['the last fee fell due in January', {}, ['2027-01-10'], [RENEWED]],
  ['it was ended', { endsOn: '2026-12-31' }, ['2026-12-31'], []],
  ['both go on', {}, ['2026-12-31', '2027-01-31', '2027-02-28'], ['dönemi biten 1 ücret girilmemiş']],
  ['a month before it lacks, too', {}, [], [RENEWED, 'dönemi biten 1 ücret girilmemiş (Aralık 2026)']],
])('a raise comes as a new contract, and %s', async (_, old, charged, told) => {
  const core = await testCore({ now: '2026-12-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  const sign = async (
    title: string,
    startsOn: string,
    feeMinor: number,
    days: readonly string[],
    more = {},
  ) => {
    // The old contract's end date, where there is one, comes in through the spread at the end.
    const card = { companyId, clientId, title, startsOn, feeMinor, cycle: 'aylik', ...more } as const;
    const { id: contractId } = await owner.call('ofis.sozlesmeKaydet', card);
    for (const dueOn of days)
      await owner.call('ofis.ucretKaydet', {
        companyId,
        contractId,
        label: 'Ücret',
        amountMinor: feeMinor,
        dueOn,
      });
  };
  await sign('2026 yılı', '2026-12-01', 5_000_00, charged, old);
  // The new contract starts on 1 January with a fee for each month up to March, so it has no gaps
  // of its own.
  await sign('2027 yılı', '2027-01-01', 6_500_00, ['2027-01-31', '2027-02-28', '2027-03-31']);
  core.setNow('2027-04-10T09:00:00.000Z');
  const { attention } = await owner.call('ofis.sozlesmeAlacak', {});
  const lacking = attention.filter((text) => text.includes('girilme'));
  // Both lists are brought into one order, because a row may expect two messages.
  expect(lacking.toSorted()).toEqual(told.map((text) => expect.stringContaining(text)));
});

// The fee rises from 5,000 to 7,500 on 4 January. A fee for January entered the day after at the
// old sum is probably an oversight and is told with both amounts. The same 5,000 for December is
// right, since that month came before the raise.
test.each([
  ['after the raise', 5_000_00, '2027-01-31', true],
  ['as it was raised', 7_500_00, '2027-01-31', false],
  ['for the month before', 5_000_00, '2026-12-31', false],
])('a fee that was entered %s is held against its contract', async (_, amountMinor, dueOn, isTold) => {
  const core = await testCore({ now: '2026-12-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  const card = { companyId, clientId, title: 'Defter', startsOn: '2026-12-01', cycle: 'aylik' } as const;
  const contract = await owner.call('ofis.sozlesmeKaydet', { ...card, feeMinor: 5_000_00 });
  // The raise has to be recorded on a later day than the contract, so that the old sum has a time
  // in which it was valid.
  core.setNow('2027-01-04T09:00:00.000Z');
  const { id, version } = contract;
  await owner.call('ofis.sozlesmeKaydet', { ...card, id, version, feeMinor: 7_500_00 });
  core.setNow('2027-01-05T09:00:00.000Z');
  await owner.call('ofis.ucretKaydet', { companyId, contractId: id, label: 'Ücret', amountMinor, dueOn });
  const { summary, attention } = await owner.call('ofis.sozlesmeAlacak', {});
  expect(attention.join().includes('sözleşme 7.500,00 ₺, girilen ücret 5.000,00 ₺')).toBe(isTold);
  // With a doubtful fee the receivable is an estimate.
  expect(summary.receivable.status).toBe(isTold ? 'tahmini' : 'kesin');
});

// Two clients have left and their companies are archived, one stays. The office's view must sum up
// all three fees, 3 × 18,500 = 55,500, and not narrow itself to the one company still in use.
test('former clients owe their fees also beside a single company in use', async () => {
  const { owner, of, client } = await office();
  const { companyId: staying } = of;
  const owe = async (companyId: string, clientId: string) => {
    // The contract ends on 28 February, before the fee falls due, so each open fee comes from a
    // contract that is over.
    const contract = { companyId, clientId, title: 'Defter', startsOn: '2026-01-01', endsOn: '2026-02-28' };
    const { id: contractId } = await owner.call('ofis.sozlesmeKaydet', contract);
    const fee = { label: 'Şubat', amountMinor: 18_500_00, dueOn: '2026-03-01' };
    await owner.call('ofis.ucretKaydet', { companyId, contractId, ...fee });
  };
  await owe(staying, of.clientId);
  for (const code of ['B', 'C']) {
    const { id: companyId } = await owner.call('companies.create', { code, name: code });
    await owe(companyId, (await owner.call('ofis.mukellefKaydet', { companyId })).id);
    await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Ayrıldı' });
  }
  const receivable = async (companyId?: string) =>
    (await owner.call('ofis.sozlesmeAlacak', { companyId })).summary.receivable.value;
  expect([await receivable(), await receivable(staying)]).toEqual(['55500', '18500']);
  const { fees } = await owner.call('ofis.sozlesmeAlacak', {});
  expect(fees.map(({ contractEndedOn }) => contractEndedOn)).toEqual(Array(3).fill('2026-02-28'));
  // Who leaves before his contract is over ends it.
  await owner.call('ofis.mukellefKaydet', { ...client, endedOn: '2026-02-15' });
  const { contracts } = await owner.call('ofis.sozlesmeAlacak', {});
  // The engagement ended on 15 February, before the contract's last day, and the earlier of the
  // two counts.
  expect(contracts.map(({ endedOn }) => endedOn)).toEqual(['2026-02-15']);
  const [{ fee } = {}] = fees;
  // The first fee is given a label and a day after the end of the work. It is kept, but a warning
  // says that the work had ended, and the receivable turns into an estimate.
  if (fee) await owner.call('ofis.ucretKaydet', { ...fee, label: 'Mart', dueOn: '2026-04-05' });
  const { attention, summary } = await owner.call('ofis.sozlesmeAlacak', {});
  expect(attention.join()).toContain('Mart: iş 15.02.2026 gününde bitti');
  expect(summary.receivable.status).toBe('tahmini');
});

// The engagement now ends on 25 March. January's return, due on 2 March, was the office's duty and
// stays late; February's, due on 30 March, is no longer its concern.
test('work that falls due after the client left is not late, and can be put away', async () => {
  const { core, owner, client, view, setStatus, createWork } = await office();
  const { march } = await createWork();
  const left = await owner.call('ofis.mukellefKaydet', { ...client, endedOn: '2026-03-25' });
  core.setNow('2026-04-10T09:00:00.000Z');
  const { items, summary } = await view();
  // The return before was due in his time.
  expect(items.map(({ phase, issues }) => [phase, issues[0]?.code])).toEqual([
    ['gecikmis', 'gecikmis_is'],
    [null, 'ofis_disi'],
  ]);
  expect(summary.overdue.value).toBe('1');
  // Work outside the engagement can be put away, which leaves one item.
  await setStatus('is', march, 'arsiv');
  expect((await view()).items).toHaveLength(1);
  // He comes back: another office has filed the return that was due before.
  await owner.call('ofis.mukellefKaydet', { ...left, startedOn: '2026-04-01', endedOn: null });
  // With a new start on 1 April the first return, due before that day, drops out of the count as
  // well.
  expect((await view()).summary.overdue.value).toBe('0');
});

// 28 February 2026 is a Saturday, so the return due then moves to Monday, 2 March. Whoever leaves
// on the 28th still had that day in his time, while leaving on the 27th ends it before. The test
// has to go by the original day, not by the moved one.
test('what was due on the last day of a client who left on a weekend is still the office’s on Monday', async () => {
  const { core, owner, client, view } = await office();
  const offered = async () => (await view('2026-01-01')).candidates.map(({ dueDate }) => dueDate);
  const left = await owner.call('ofis.mukellefKaydet', { ...client, endedOn: '2026-02-28' });
  expect(await offered()).toEqual(['2026-03-02']);
  await owner.call('ofis.mukellefKaydet', { ...left, endedOn: '2026-02-27' });
  expect(await offered()).toEqual([]);
  // The version is one more than that of left, because the save in between has raised it.
  await owner.call('ofis.mukellefKaydet', { ...left, version: left.version + 1, endedOn: '2026-02-28' });
  await owner.call('ofis.takvimdenIsOlustur', { items: (await view('2026-01-01')).candidates });
  core.setNow('2026-03-02T09:00:00.000Z');
  // On the Monday itself the item counts as ahead and not as outside the engagement.
  expect((await view()).summary.upcoming.value).toBe('1');
});

// Two slips, 1,000 for the return of 2 March and 200 for that of 30 March. Leaving on 20 March
// takes the second out of the sum, and its open amount becomes null rather than zero: the office
// no longer judges it.
test('the tax of a client who has left is pending only where it fell due in his time', async () => {
  const { owner, client, of, view, createWork } = await office();
  const { february, march } = await createWork();
  const sent = { ...of, state: 'gonderildi', sentOn: '2026-03-19', officialRef: 'T-1' } as const;
  await owner.call('ofis.beyanKaydet', { ...sent, workItemId: february.id, accrualMinor: 1_000_00 });
  await owner.call('ofis.beyanKaydet', { ...sent, workItemId: march.id, accrualMinor: 200_00 });
  const pending = async () => {
    const { summary, items } = await view();
    return [summary.pendingTax.value, ...items.map(({ openMinor }) => openMinor)];
  };
  expect(await pending()).toEqual(['1200', 1_000_00, 200_00]);
  await owner.call('ofis.mukellefKaydet', { ...client, endedOn: '2026-03-20' });
  expect(await pending()).toEqual(['1000', 1_000_00, null]);
});

// The company is closed on 20 March. The VAT of January and February is still owed for the time
// when it worked; April's isn't. By 10 April the days of all three have passed, so the period and
// not the day makes the difference.
test('a closed company still owes the returns of its last months; only later work can be put away', async () => {
  const { core, owner, of, view, setStatus, createWork } = await office();
  await createWork();
  const april = { title: 'KDV beyannamesi', periodLabel: '2026-04', dueDate: '2026-04-09' };
  const later = await owner.call('ofis.isKaydet', { ...of, ...april });
  const closing = { id: of.companyId, version: 1, status: 'kapali', reason: 'Tasfiye' } as const;
  await owner.call('companies.setStatus', closing);
  core.setNow('2026-04-10T09:00:00.000Z');
  const { items } = await view();
  expect(items.map(({ phase }) => phase)).toEqual(['gecikmis', 'gecikmis', null]);
  await setStatus('is', later, 'arsiv');
  const [owed] = items;
  // Work that is still owed can't be put away to get it off the list; the refusal names the
  // closing.
  await expect(owed && setStatus('is', owed.work, 'arsiv')).rejects.toThrow('kapalı');
});

// With 31 January as the last day, February would normally be none of the company's months. But a
// return for it was filed with 10,000 to pay, so it is plainly owed. The item may not be marked as
// outside, and the sum has to stay pending.
test('a return that was filed for a month after a company’s last day is owed until its tax is paid', async () => {
  const { owner, of, view, createWork } = await office();
  const { companyId } = of;
  await createWork();
  const filed = { kind: 'kdv1', periodLabel: '2026-02', status: 'verildi', filedAt: '2026-03-18' } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 10_000_00 } });
  const closing = { id: companyId, version: 1, status: 'kapali', lastDay: '2026-01-31' } as const;
  await owner.call('companies.setStatus', { ...closing, reason: 'Tasfiye' });
  const { items, summary } = await view();
  expect([items[1]?.issues[0]?.code, summary.pendingTax.value]).toEqual([undefined, '10000']);
});

/**
 * The two annual returns of the cases below, for a company and for a person. A person's is known
 * by its note, as its kind has no name of its own.
 */
const CORPORATE_TAX = { kind: 'kurumlar' } as const;
const INCOME_TAX = { kind: 'diger', note: 'Gelir vergisi beyannamesi' } as const;
// 25,000 of provisional tax was declared and 10,000 paid, so 15,000 is open. The annual return
// shows what it took off: 105,000 − 95,000 = 10,000 means just what was paid, so the rest is now
// part of the annual tax and no longer pending. 105,000 − 80,000 = 25,000 means that the unpaid
// part was taken off as well, so it is still owed. Without the computed tax it stays pending, too.
// For the person the tax follows from the base: 85,100 less 75,100 or 60,100.
test.each([
  [
    'left to the annual return',
    CORPORATE_TAX,
    { hesaplananMinor: 105_000_00, odenecekMinor: 95_000_00 },
    '0',
  ],
  ['taken off there', CORPORATE_TAX, { hesaplananMinor: 105_000_00, odenecekMinor: 80_000_00 }, '15000'],
  ['perhaps taken off there', CORPORATE_TAX, { odenecekMinor: 95_000_00 }, '15000'],
  // The tax on 430.000 lira was 85.100 in 2025.
  ['left to a person’s return', INCOME_TAX, { matrahMinor: 430_000_00, odenecekMinor: 75_100_00 }, '0'],
  ['taken off there', INCOME_TAX, { matrahMinor: 430_000_00, odenecekMinor: 60_100_00 }, '15000'],
])('unpaid provisional tax that was %s', async (_, annual, totals, pending) => {
  const { owner, of, view } = await office();
  const { companyId } = of;
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Geçici vergi' });
  const { candidates } = await view('2026-01-01');
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  const work = items.find(({ taxType }) => taxType === 'Geçici vergi');
  const filed = { companyId, status: 'verildi', filedAt: '2026-02-16' } as const;
  const quarter = { hesaplananMinor: 25_000_00, odenecekMinor: 25_000_00 };
  await owner.call('beyanname.kaydet', { ...filed, kind: 'gecici', periodLabel: '2025-Q4', totals: quarter });
  // The office's slip and its partial payment are on the quarter's work; the annual return has no
  // work here.
  await owner.call('ofis.beyanKaydet', {
    companyId,
    workItemId: work?.id ?? '',
    state: 'odendi',
    sentOn: '2026-02-16',
    officialRef: 'T-1',
    accrualMinor: 25_000_00,
    paidOn: '2026-02-17',
    paidMinor: 10_000_00,
    evidenceRef: 'Dekont',
  });
  const pendingTax = async () => (await view('2026-01-01')).summary.pendingTax.value;
  // Checked before the annual return, so that the change comes from that return alone.
  expect(await pendingTax()).toBe('15000');
  await owner.call('beyanname.kaydet', { ...filed, ...annual, periodLabel: '2025', totals });
  expect(await pendingTax()).toBe(pending);
});

// The annual slip of the office gives one sum and doesn't tell what was taken off. So the 30,000
// of provisional tax isn't dropped, whether the annual sum is larger or smaller: 30,000 + 50,000 =
// 80,000 and 30,000 + 20,000 = 50,000.
test.each([
  // Nobody knows whether it stands in the annual tax.
  ['more', 50_000, '80000'],
  ['less', 20_000, '50000'],
])('unpaid provisional tax is owed beside an office’s annual return of %s', async (_, lira, owed) => {
  const { core, owner, client, of, view } = await office();
  // The engagement is opened again without an end, since the annual return falls due after 15
  // April.
  await owner.call('ofis.mukellefKaydet', { ...client, endedOn: null });
  for (const taxType of ['Geçici vergi', 'Kurumlar vergisi'])
    await owner.call('ofis.yukumlulukKaydet', { ...of, taxType });
  core.setNow('2026-04-28T09:00:00.000Z');
  const { items } = await owner.call('ofis.takvimdenIsOlustur', {
    items: (await view('2026-02-17')).candidates.filter(({ title }) => /Geçici.*4|Kurumlar/.test(title)),
  });
  const filed = { ...of, state: 'gonderildi', sentOn: '2026-04-28', officialRef: 'T-1' } as const;
  const pending = [];
  for (const [index, { id }] of items.entries()) {
    await owner.call('ofis.beyanKaydet', {
      ...filed,
      workItemId: id,
      accrualMinor: [30_000_00, lira * 100][index],
    });
    pending.push((await view()).summary.pendingTax.value);
  }
  expect(pending).toEqual(['30000', owed]);
});

// The obligations are archived on 1 February, with the clock set back for it. January's return was
// owed by then and is late in April; February's came after and has no phase.
test('who no longer has to do with a tax still owes its returns until then', async () => {
  const { core, owner, view, setStatus, createWork } = await office();
  await createWork();
  core.setNow('2026-02-01T09:00:00.000Z');
  // The obligations are read from the portfolio, because office() doesn't hand them back.
  const { obligations = [] } = (await owner.call('ofis.portfoy', {})).rows[0] ?? {};
  for (const obligation of obligations) await setStatus('yukumluluk', obligation, 'arsiv');
  core.setNow('2026-04-10T09:00:00.000Z');
  expect((await view()).items.map(({ work, phase }) => [work.periodLabel, phase])).toEqual([
    ['2026-01', 'gecikmis'],
    ['2026-02', null],
  ]);
});

// A title with a tax and a name may be a tax or a bill from somebody. "Ada" opens the payer's own
// company name, so "Ada KDV" is his tax. "Bora" is somebody else. "Hırdavat" is in the name as
// well, but it is the word for the trade and could be any supplier.
test('a payment that names its payer beside a tax is one of that tax, that of another name is not', async () => {
  const { owner } = await office();
  const name = 'Ada Hırdavat Ltd. Şti.';
  const { id: companyId } = await owner.call('companies.create', { code: 'HIRDAVAT', name });
  const payment = { companyId, kind: 'odeme', dueDate: '2026-03-30', amountMinor: 1_00 } as const;
  const sourceOf = async (title: string) =>
    (await owner.call('cashflowItems.create', { ...payment, title })).source;
  const sources = [await sourceOf('Ada KDV'), await sourceOf('Bora KDV'), await sourceOf('Hırdavat KDV')];
  expect(sources).toEqual(['vergi', 'manuel', 'manuel']);
});

// The slips are 30,791 and 6,791, each with 791 of duty, and one payment called "KDV" has to serve
// both. 37,582 is their sum. 36,000 is the two taxes alone, so the two duties are left, 2 × 791 =
// 1,582.
test.each([
  ['with their stamp duties', 37_582_00, '0'],
  ['but for their stamp duties', 36_000_00, '1582'],
])('one payment pays the slips of both VAT returns %s', async (_, amountMinor, left) => {
  const { core, owner, of } = await office();
  const { companyId } = of;
  await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'KDV 2' });
  core.setNow('2026-03-30T09:00:00.000Z');
  // The range from 20 March takes in the two returns for February and leaves out those of the
  // month before.
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-03-20', to: '2026-03-31' });
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  for (const { id, taxType } of items) {
    const sent = { companyId, workItemId: id, sentOn: '2026-03-24', officialRef: 'T-1' } as const;
    const accrualMinor = taxType === 'KDV' ? 30_791_00 : 6_791_00;
    await owner.call('ofis.beyanKaydet', { ...sent, state: 'gonderildi', accrualMinor });
  }
  const payment = { companyId, kind: 'odeme', source: 'vergi', title: 'KDV', dueDate: '2026-03-26' } as const;
  const { id, version } = await owner.call('cashflowItems.create', { ...payment, amountMinor });
  const made = { companyId, id, version, status: 'gerceklesti', settledOn: '2026-03-26' } as const;
  await owner.call('cashflowItems.setStatus', made);
  const { summary } = await owner.call('ofis.donemIsleri', { from: '2026-03-20' });
  // The number of works is compared as well: with one alone the sum could be right for the wrong
  // reason.
  expect([items.length, summary.pendingTax.value]).toEqual([2, left]);
});

// The office noted 10,791 on 24 March. The same sum in the cash plan on the same day is plainly
// the same payment. Three days later it may be a second one, so the work says that it was counted
// once. In the last row a correction to zero leaves 10,000 paid too much, since the 791 of duty
// isn't given back.
test.each<[string, inPlanOn: string | null, lowered: boolean, told: string[]]>([
  ['once more in the cash plan three days later', '2026-03-27', false, ['tek ödeme sayıldı']],
  ['which the cash plan notes as well', '2026-03-24', false, []],
  [
    'before a correction has left nothing',
    null,
    true,
    ['düzeltme vergiyi düşürdü; ödenen tutar 10.000,00 ₺'],
  ],
])(
  'of a tax that the office has paid, %s, its work tells what may be too much',
  async (_, day, lowered, told) => {
    const { core, owner, of, view, createWork } = await office();
    const { march } = await createWork();
    const { companyId } = of;
    core.setNow('2026-03-28T09:00:00.000Z');
    const filed = { companyId, kind: 'kdv1', periodLabel: '2026-02', status: 'verildi' } as const;
    const declare = (filedAt: string, odenecekMinor: number) =>
      owner.call('beyanname.kaydet', { ...filed, filedAt, totals: { odenecekMinor } });
    await declare('2026-03-20', 10_000_00);
    const slip = { sentOn: '2026-03-20', officialRef: 'T-1', accrualMinor: 10_791_00 } as const;
    const paid = {
      state: 'odendi',
      paidOn: '2026-03-24',
      paidMinor: 10_791_00,
      evidenceRef: 'Dekont',
    } as const;
    await owner.call('ofis.beyanKaydet', { companyId, workItemId: march.id, ...slip, ...paid });
    if (day) {
      const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Şubat KDV', dueDate: day } as const;
      const item = await owner.call('cashflowItems.create', { ...fields, amountMinor: 10_791_00 });
      await owner.call('cashflowItems.setStatus', {
        ...item,
        status: 'gerceklesti',
        settledOn: day,
        reason: null,
      });
    }
    if (lowered) await declare('2026-03-27', 0);
    // Read from February on, as an item that is settled might not be in the default list.
    const work = (await view('2026-02-01')).items.find(({ id }) => id === march.id);
    const texts = work?.issues.flatMap(({ message }) =>
      /ödeme sayıldı|aşıyor|fazla/.test(message) ? message : [],
    );
    expect(texts).toEqual(told.map((text) => expect.stringContaining(text)));
  },
);

// January's return is filed with nothing to pay, so its work is over without anybody having
// completed it. It leaves the default list, and where it is listed it comes last, although its day
// is the earlier one.
test('work whose return is filed and paid is over, and comes after what is still to be done', async () => {
  const { core, owner, of, view, createWork } = await office();
  const { february, march } = await createWork();
  const filed = { companyId: of.companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-02-24', totals: { odenecekMinor: 0 } });
  core.setNow('2026-04-10T09:00:00.000Z');
  const listed = async (from?: string) => (await view(from)).items.map(({ id }) => id);
  expect([await listed(), await listed('2026-02-01')]).toEqual([[march.id], [march.id, february.id]]);
  const { rows } = await owner.call('ofis.portfoy', {});
  // The portfolio counts it as completed, and February's as the one that is open.
  expect(rows.map(({ openWork, completedWork }) => [openWork, completedWork])).toEqual([[1, 1]]);
});

// The contract asks 9,000 and no fee has been entered for it by 10 April. That is a matter for the
// portfolio's headline, which covers the whole client. The list of period work has no warning of
// its own at that time and must not borrow this one.
test('a screen of the office counts its own matters alone', async () => {
  const { core, owner, of, view } = await office();
  const contract = { ...of, title: 'Defter tutma', startsOn: '2026-02-01', feeMinor: 9_000_00 };
  await owner.call('ofis.sozlesmeKaydet', contract);
  core.setNow('2026-04-10T09:00:00.000Z');
  expect((await owner.call('ofis.portfoy', {})).headline).toContain('1 dikkat edilecek madde');
  expect((await view()).headline).toContain('açık bir uyarı çıkmadı');
});
