/*
 * Checks how the built-in values and deadlines get into the ledger and stay there, by running
 * seedUyum and seedWhenChanged against test databases. The tests damage or age the data, seed
 * again and compare what is held. Together they pin the limits of a repeated start: it fills gaps
 * and corrects the program's own rows, leaves what a user or a package put there, and reports
 * zeros when nothing is left to do.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS, SEED_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { category, confirmed, rate, unconfirmed } from '#shared/parametre/seeds/series.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { legalParameters, taxCalendar } from '../db/schema/index.ts';
import { listLegalParameterVersions } from '../db/stores/parametre/legal-parameters.ts';
import { putSetting } from '../db/stores/settings.ts';
import { insertTaxCalendarRows, listTaxCalendar } from '../db/stores/takvim/tax-calendar.ts';
import { TEST_TIME, testCore, testDatabase } from '../testing/test-core.ts';
import { legalParameterSet } from './parameter-set.ts';
import { seedUyum, seedWhenChanged } from './seed.ts';

const NOTHING = {
  parametersAdded: 0,
  calendarAdded: 0,
  calendarCorrected: 0,
  sourceFieldsFilled: 0,
  correctionsApplied: 0,
};

test('a fresh installation holds the built-in values, and a second start adds nothing', async () => {
  expect(legalParameterSet(testDatabase().db)).toMatchObject({
    source: 'varsayilan',
    set: DEFAULT_LEGAL_PARAMETERS,
  });

  const { database } = await testCore({ seeded: true });
  const { source, count, set } = legalParameterSet(database.db);
  expect([source, count]).toEqual(['tablo', SEED_PARAMETERS.parametreler.length]);
  const ofCode = (versions: typeof set) => versions.filter(({ code }) => code === 'BINEK_AYLIK_KIRA_HADDI');
  // The ledger lists a code's versions in the reverse order of the built-in set, so one side is
  // turned round before comparing.
  expect(ofCode(set).toReversed()).toEqual(ofCode(DEFAULT_LEGAL_PARAMETERS));
  expect(ofCode(set).slice(1, 3)).toMatchObject([
    { value: '37000', state: 'yerlesik' },
    { value: '26000', status: 'DOGRULANMALI' },
  ]);
  // seedUyum is called directly and not through seedWhenChanged, whose kept mark could skip the
  // work: the zeros come from comparing the items with the ledger.
  expect(seedUyum(database)).toEqual(NOTHING);
});

test('a start fills in again what is gone, and what a build with other values left', async () => {
  const { database } = await testCore({ seeded: true });
  const { db } = database;
  const held = () => [
    listLegalParameterVersions(db).map(({ code, validFrom }) => `${code} ${validFrom}`),
    listTaxCalendar(db).map(({ dueDate, title }) => `${dueDate} ${title}`),
  ];
  const whole = held();
  for (const table of ['legal_parameters', 'tax_calendar'])
    database.sqlite.exec(`DROP TRIGGER IF EXISTS ${table}_silinmez`); // what someone with the file can do
  const losses = [
    () => db.delete(legalParameters).where(eq(legalParameters.code, 'BINEK_AYLIK_KIRA_HADDI')).run(),
    () => db.delete(taxCalendar).where(eq(taxCalendar.periodLabel, '2026-11')).run(),
    () => {
      db.update(taxCalendar)
        .set({ dueDate: '2026-12-24' })
        .where(eq(taxCalendar.periodLabel, '2026-11'))
        .run();
      // Moving a date changes no row count, so the kept mark would still match and the start would
      // skip seeding. Overwriting the mark makes it run; the two deletions above show in the
      // counts by themselves.
      putSetting(systemContext(db, TEST_TIME), SETTING_KEYS.builtInValues, 'another build');
    },
  ];
  for (const lose of losses) {
    lose();
    expect(held()).not.toEqual(whole);
    seedWhenChanged(database, TEST_TIME);
    expect(held()).toEqual(whole);
  }
});

test("a later release moves its own deadlines in place, and leaves a package's", async () => {
  const { database } = await testCore({ seeded: true });
  const rows = () => listTaxCalendar(database.db).filter(({ title }) => title.includes('Muhtasar'));
  const november = rows().find(({ periodLabel }) => periodLabel === '2026-11');
  if (!november) throw new Error('the calendar lacks the return of November');
  const old = { dueDate: '2026-12-26', note: 'Eski not' };
  database.db.update(taxCalendar).set(old).where(eq(taxCalendar.id, november.id)).run();
  const ofPackage = { ...november, ...old, packageVersion: '2026.7' };
  insertTaxCalendarRows(database.db, [{ ...ofPackage, dueDate: '2026-12-27' }]);
  const before = rows().length;

  // One correction is due, for the program's own row. The unchanged number of rows shows that the
  // moved deadline wasn't added a second time beside the old one, and the comparison by id that
  // the same row was put right.
  expect(seedUyum(database)).toEqual({ ...NOTHING, calendarCorrected: 1 });
  expect(rows()).toHaveLength(before);
  expect(rows().find(({ id }) => id === november.id)).toEqual(november);
  expect(november.dueDate).toBe('2026-12-28');
});

test('a later release fills and corrects its own versions, and leaves those of users and approved ones', () => {
  const database = testDatabase();
  const release = (basis: string) =>
    category('kdv', [
      rate('ORAN', 'Oran', basis, unconfirmed('0.1', 2024), confirmed('0.2', 2025), confirmed('0.3', 2026)),
    ]);
  const [first, second] = [release('Eski dayanak'), release('KDVK md. 28')];
  // Only what a user hasn't taken back keeps a built-in value out.
  for (const item of first) {
    // Any day of 2026 sorts after the bare '2026', so the user's versions of 2024 and 2025 are
    // withdrawn and that of 2026 is approved. Withdrawn ones don't hold their day, which is why
    // two built-in values are added below.
    const status = item.validFrom < '2026' ? 'pasif' : 'onayli';
    saveWithHistory(
      legalParameters,
      { ...item, value: '0.9', enteredBy: 'ayse', status },
      systemContext(database.db, TEST_TIME),
    );
  }
  expect(seedUyum(database, TEST_TIME, { items: first }).parametersAdded).toBe(2);

  const corrections = first.map(({ code, validFrom, basis }) => ({
    code,
    validFrom,
    eski: { basis },
    gerekce: 'Madde eksikti',
  }));
  const upgrade = () => seedUyum(database, TEST_TIME, { items: second, corrections });
  // The built-in rows of 2024 and 2025 both lack the article and get it. Of the three corrections
  // one applies: 2026 has no built-in row, 2025 is approved, and 2024 still awaits confirmation.
  expect(upgrade()).toEqual({ ...NOTHING, sourceFieldsFilled: 2, correctionsApplied: 1 });
  expect(listLegalParameterVersions(database.db, { statuses: ['onayli', 'dogrulanmali'] })).toMatchObject([
    { value: '0.9', article: null, basis: 'Eski dayanak' },
    { value: '0.2', article: 'md. 28', basis: 'Eski dayanak' },
    { value: '0.1', article: 'md. 28', basis: expect.stringMatching(/^KDVK md. 28/), status: 'dogrulanmali' },
  ]);
  // By now the articles are filled, and the new basis of 2024 no longer equals the eski value that
  // guards its correction.
  expect(upgrade()).toEqual(NOTHING);
});
