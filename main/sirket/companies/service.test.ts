/*
 * Drives the company procedures as signed-in users on a core from testCore and checks either what
 * a call returns or what that core's database then holds. Versions are passed by hand or taken
 * from the returned card: a new company stands at 1 and a successful write raises it by one, so
 * the order of calls within a test matters. Where dates decide the outcome, setNow moves the clock
 * before the call that should see the new day. A refused write leaves the version as it was, which
 * is why some tests send the same input again later.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { companyTypeOn } from '#shared/sirket/companies/company-types.ts';
import { companies, recordHistory } from '../../db/schema/index.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyTypeOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';

const REASON = 'Ortaklar kararı';

/**
 * The code goes in as small letters so that a test can see it folded. Neither a company type nor a
 * book type is given, so the card shows the defaults.
 */
async function coreWithCompany() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'çınar', name: 'Çınar Tekstil A.Ş.' });
  return { core, owner, company };
}

test('a code is kept in Turkish capitals and stays taken, also by an archived company', async () => {
  const { owner, company } = await coreWithCompany();
  // The card named no book type: 'bilanco' is the default that createCompany fills in before it
  // checks the pair of types.
  expect(company).toMatchObject({ code: 'ÇINAR', companyType: 'AS', bookType: 'bilanco', status: 'aktif' });
  await owner.call('companies.archive', { id: company.id, version: 1, reason: REASON });
  expect(await owner.call('companies.list', {})).toEqual([]);
  expect(await owner.call('companies.list', { includeArchived: true })).toHaveLength(1);
  // 'Çınar' and the first 'çınar' both fold to 'ÇINAR', so another mix of capitals doesn't get
  // round the check, and the archived card still holds the code.
  await expect(owner.call('companies.create', { code: 'Çınar', name: 'Başka' })).rejects.toMatchObject({
    message: 'Bu şirket kodu başka bir şirkette kullanılıyor.',
    details: { issues: [{ path: 'code' }] },
  });
});

// The company reopens on 2026-02-25. Closing again on 2026-02-26 comes 1 day later, within the 31
// days that earlierClosing allows, so the first closing day 2026-01-20 returns. By 2026-04-20 54
// days have passed, the business counts as resumed, and the new closing has its own day.
test.each([
  ['2026-02-26', '2026-01-20', 'recorded its last returns'],
  ['2026-04-20', '2026-04-20', 'went on'],
])('closed again on %s, a company has been closed since %s: it %s', async (again, since) => {
  const { core, owner, company } = await coreWithCompany();
  const { id } = company;
  const days = ['2026-01-20', '2026-02-25', again];
  for (const [index, status] of (['kapali', 'aktif', 'kapali'] as const).entries()) {
    // Nine o'clock UTC is the same calendar day in Turkey, so the local date agrees with the day
    // in the list.
    core.setNow(`${days[index]}T09:00:00.000Z`);
    await owner.call('companies.setStatus', { id, version: index + 1, status, reason: REASON });
  }
  expect(getCompany(core.database.db, id)?.closedFrom).toBe(since);
});

// The archiving comes 0 days after the reopening, so saveStatus hands 2026-01-20 on to it. After
// the restore the latest status entry is the restore itself and the one before is the archiving,
// whose payload yields that day again.
test('a company that was closed before it went into the archive has been closed since that day', async () => {
  const { core, owner, company } = await coreWithCompany();
  const change = (version: number) => ({ id: company.id, version, reason: REASON });
  core.setNow('2026-01-20T09:00:00.000Z');
  await owner.call('companies.setStatus', { ...change(1), status: 'kapali' });
  core.setNow('2026-02-10T09:00:00.000Z');
  await owner.call('companies.setStatus', { ...change(2), status: 'aktif' });
  await owner.call('companies.archive', change(3));
  // Four months in the archive don't use up the 31 days: these count from the latest status
  // change, here the restore on this same day.
  core.setNow('2026-06-10T09:00:00.000Z');
  await owner.call('companies.restore', change(4));
  await owner.call('companies.setStatus', { ...change(5), status: 'kapali' });
  expect(getCompany(core.database.db, company.id)?.closedFrom).toBe('2026-01-20');
});

test('a user who reaches only some companies reaches those that he opens, also at once', async () => {
  const { core, company } = await coreWithCompany();
  const clerk = await core.signedIn('personel', { allCompanies: false });
  expect(await clerk.call('companies.list', {})).toEqual([]);
  // The company exists but lies outside the clerk's scope, so the answer is a refusal of access.
  await expect(clerk.call('companies.get', { id: company.id })).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // Both creations start together. Each one reads the clerk's list and writes it back with one
  // company more, so a lost update would show as a missing id.
  const opened = await Promise.all(
    ['ADA', 'BES'].map((code) => clerk.call('companies.create', { code, name: code })),
  );
  // The session itself must know both companies without a new sign-in. Ids don't follow the order
  // of creation, hence the sorting before the comparison.
  expect(core.sessions.current()?.companyIds).toEqual(opened.map(({ id }) => id).toSorted());
});

test('the book type follows the kind of company; its change needs a reason once there are records', async () => {
  const { core, owner, company } = await coreWithCompany();
  // The reason is already filled in, so the first refusal can come only from the pair 'AS' and
  // 'isletme', as its issue path 'bookType' confirms.
  const card = { ...company, bookTypeReason: 'Gerekçe burada' };
  await expect(owner.call('companies.update', { ...card, bookType: 'isletme' })).rejects.toMatchObject({
    details: { issues: [{ path: 'bookType' }] },
  });
  await owner.call('companies.update', { ...card, companyType: 'SAHIS' });
  const changed = { ...card, version: 2, companyType: 'SAHIS', bookType: 'isletme' } as const;
  // Nothing is recorded for the company yet, so the change of books passes with a null reason.
  expect(await owner.call('companies.update', { ...changed, bookTypeReason: null })).toMatchObject({
    bookType: 'isletme',
  });

  // A trial balance in a 2025 period gives the company records of its books; from here on a change
  // of book type has to be explained.
  const { mizan, period } = testBooks(core.database);
  mizan(period(company.id, 2025));
  const back = { ...changed, version: 3, bookType: 'basit_usul' } as const;
  await expect(owner.call('companies.update', { ...back, bookTypeReason: null })).rejects.toMatchObject({
    details: { requiresReason: true, issues: [{ path: 'bookTypeReason' }] },
  });
  // Same input as in the refused call, now with the reason from card. Version 3 still fits because
  // the refusal wrote nothing.
  expect(await owner.call('companies.update', back)).toMatchObject({ bookType: 'basit_usul' });
});

// Without records the change corrects a slip, so 2025 becomes 'SAHIS' too. With records 'AS' stays
// for the years before the present one. 'DIGER' counts as no type at all, so even with records
// nothing is kept of it.
test.each([
  ['AS', false, 'SAHIS'],
  ['AS', true, 'AS'],
  ['DIGER', true, 'SAHIS'],
] as const)(
  'corrected from %s, the type of a company with records (%s) was %s the year before',
  async (companyType, hasRecords, before) => {
    const { core, owner } = await coreWithCompany();
    const card = await owner.call('companies.create', { code: 'ADA', name: 'Ada', companyType });
    const { mizan, period } = testBooks(core.database);
    // The period alone wouldn't do: isFirstType passes over rows of fiscal_periods, so the trial
    // balance makes the difference.
    if (hasRecords) mizan(period(card.id, 2025));
    await owner.call('companies.update', { ...card, companyType: 'SAHIS' });
    expect(companyTypeOfYear(core.database.db, card.id, 2025)).toBe(before);
  },
);

test('a sole trader who became a company in July keeps its books from that day on', async () => {
  const { core, owner } = await coreWithCompany();
  const fields = { code: 'ADA', name: 'Ada', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const card = await owner.call('companies.create', fields);
  const companyTypeSince = '2025-07-01';
  // No bookTypeSince is sent. The update then dates the new books by companyTypeSince; without
  // either day, this card without records would get no date for them.
  const change = {
    companyType: 'LTD',
    companyTypeSince,
    bookType: 'bilanco',
    bookTypeReason: REASON,
  } as const;
  await owner.call('companies.update', { ...card, ...change });
  expect(getCompany(core.database.db, card.id)).toMatchObject({ bookTypeSince: companyTypeSince });
});

test('a company that changed its type twice keeps both earlier ones for their days', async () => {
  const { core, owner } = await coreWithCompany();
  let card = await owner.call('companies.create', { code: 'ADA', name: 'Ada', companyType: 'SAHIS' });
  // Each round sends the card returned by the one before, which carries the new version and the
  // type history that the second change has to extend.
  for (const [companyType, companyTypeSince] of [
    ['LTD', '2024-07-01'],
    ['AS', '2025-03-01'],
  ] as const)
    card = await owner.call('companies.update', { ...card, companyType, companyTypeSince });
  const stored = getCompany(core.database.db, card.id);
  // Two pairs of neighbouring days, one around each change: the day named in companyTypeSince
  // already belongs to the new type, the day before it to the old one.
  const days = ['2024-06-30', '2024-07-01', '2025-02-28', '2025-03-01'];
  expect(days.map((day) => stored && companyTypeOn(stored, day))).toEqual(['SAHIS', 'LTD', 'LTD', 'AS']);
});

test('a closed company’s open tasks can be completed, not opened again', async () => {
  const { owner } = await coreWithCompany();
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id } = await owner.call('tasks.create', { companyId, title: 'Ara', dueDate: '2026-01-05' });
  await owner.call('companies.setStatus', { id: companyId, version: 1, status: 'kapali', reason: REASON });
  await owner.call('tasks.setStatus', { id, version: 1, status: 'tamamlandi' });
  // Version 2 is the right one after the completion, so the refusal comes from the closed company,
  // as the word in the message shows.
  await expect(owner.call('tasks.setStatus', { id, version: 2, status: 'acik' })).rejects.toThrow('kapalı');
});

test('a NACE code keeps its source until somebody types another code', async () => {
  const { owner } = await coreWithCompany();
  const naceOnerisi = { source: 'vergi_levhasi', detail: 'levha.pdf' } as const;
  const card = { code: 'ADA', name: 'Ada', naceOnerisi };
  // A source without a code has nothing to vouch for, so the creation fails on naceCode.
  await expect(owner.call('companies.create', card)).rejects.toMatchObject({
    details: { issues: [{ path: 'naceCode', message: 'NACE kodunu yazın.' }] },
  });
  const created = await owner.call('companies.create', { ...card, naceCode: '62.01' });
  expect(created).toMatchObject({ naceSource: 'vergi_levhasi', naceConfirmedBy: 'sahip' });
  // The code goes back unchanged, so update leaves the source columns alone although the name
  // differs.
  const renamed = await owner.call('companies.update', { ...created, name: 'Ada Yazılım' });
  expect(renamed).toMatchObject({ naceSource: 'vergi_levhasi', naceSourceDetail: 'levha.pdf' });
  // A different code was typed by hand: the levha no longer proves it, and source, detail and
  // confirmation go together.
  expect(await owner.call('companies.update', { ...renamed, naceCode: '62.02' })).toMatchObject({
    naceSource: null,
    naceSourceDetail: null,
    naceConfirmedAt: null,
  });
});

test('a closed company refuses writes of every service until it is opened again; the reasons stay', async () => {
  const { core, owner, company } = await coreWithCompany();
  const { id } = company;
  const year = { companyId: id, year: 2025, interimMonths: 12 };
  const period = await owner.call('periods.create', year);
  await owner.call('companies.setStatus', { id, version: 1, status: 'kapali', reason: REASON });

  const refused = { message: expect.stringContaining('Çınar Tekstil A.Ş. kapalı olduğu için') };
  await expect(owner.call('periods.create', { ...year, year: 2024 })).rejects.toMatchObject(refused);
  // Used twice with version 1: refused while the company is closed, accepted after it reopens,
  // since the refusal didn't touch the period.
  const close = { id: period.id, version: 1, status: 'kapali', reason: REASON } as const;
  await expect(owner.call('periods.setStatus', close)).rejects.toMatchObject(refused);
  // Still the one period of 2025; the refused creation for 2024 left no row behind.
  expect(await owner.call('periods.list', { companyId: id })).toHaveLength(1);

  await owner.call('companies.setStatus', { id, version: 2, status: 'aktif', reason: 'Yeniden açıldı' });
  await owner.call('periods.setStatus', close);
  // The filter takes the company's own id, so the period's changes, kept under another id, don't
  // appear among the three entries.
  const history = core.database.db.select().from(recordHistory).where(eq(recordHistory.recordId, id)).all();
  expect(history.map(({ action, reason }) => [action, reason])).toEqual([
    ['create', null],
    ['status', REASON],
    ['status', 'Yeniden açıldı'],
  ]);
});

test('what an older program left in a card is served as something callers know', async () => {
  const { core, owner, company } = await coreWithCompany();
  const stored = { bookType: 'eski', naceSource: 'fax', naceClassification: '1990' };
  // Written straight to the table, past the checks of the procedures. There is no where clause,
  // which does no harm with a single company in the database.
  core.database.db.update(companies).set(stored).run();
  expect(await owner.call('companies.get', { id: company.id })).toMatchObject({
    bookType: 'bilanco',
    naceSource: null,
    naceClassification: null,
  });
});

test('companies and an office’s clients stand in Turkish order', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // By plain character codes Çınar and İpek would come after Zirve, so the expected order fails
  // unless Turkish collation is applied.
  const names = ['Zirve', 'İpek', 'Çınar', 'Toros'];
  for (const [index, name] of names.entries()) {
    const { id: companyId } = await owner.call('companies.create', { code: `K${index}`, name });
    await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-01-01' });
  }
  const sorted = ['Çınar', 'İpek', 'Toros', 'Zirve'];
  expect((await owner.call('companies.list', {})).map(({ name }) => name)).toEqual(sorted);
  // The office's list comes from another service with its own query, so its order is checked
  // separately.
  const { clients } = await owner.call('ofis.sozlesmeAlacak', {});
  expect(clients.map(({ companyName }) => companyName)).toEqual(sorted);
});
