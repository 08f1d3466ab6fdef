/*
 * Checks the programme catalogue from saving a record to the card that shows it. Most tests build
 * a fresh core with catalogue(), save through the handlers as a signed-in owner, then look at the
 * result through the card handler or through the readers that take a version row. The dates rest
 * on a clock at 15.01.2026, so day counts and open calls come out the same on every run. The
 * choice of the counting call is tested on plain objects, without a database.
 */
import { expect, test } from 'vitest';
import { latestCall } from '#shared/tesvik/destek/program/cards.ts';
import { findById } from '../../../db/history/save.ts';
import { destekProgramVersions } from '../../../db/schema/index.ts';
import { testCore } from '../../../testing/test-core.ts';
import { criteriaOf, termsOf, tierRuleOf } from './readers.ts';

const reason = 'Kurum yazısı geldi';

/** A programme whose version names its sources; the clock stands at 15.01.2026. */
async function catalogue(verification: 'dogrulandi' | 'dogrulanmali' = 'dogrulandi') {
  // Each call makes its own core, so no test sees the records of another.
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const program = await owner.call('destek.programKaydet', {
    code: '1501',
    name: 'Sanayi Ar-Ge',
    institution: 'Tübitak',
  });
  // All source fields are filled, so with the default argument nothing about the version itself
  // keeps a rule from being verified. The beneficiary text mixes a comma with a semicolon and
  // names KOBİ twice in different case; the card test expects two types from it.
  const version = await owner.call('destek.surumKaydet', {
    programId: program.id,
    versionLabel: '2026',
    callNo: '2026/1',
    officialUrl: 'https://example.org',
    documentVersion: '1',
    documentHash: 'ab'.repeat(32),
    checkedOn: '2026-01-10',
    beneficiaryTypes: 'KOBİ, Büyük işletme; Kobi',
    verification,
  });
  return { owner, program, version, versionId: version.id, db: core.database.db };
}

/**
 * Holds what makes a criterion count as verified in these tests: a source reference and the
 * verified mark.
 */
const SOURCED = { sourceRef: 'Esaslar md. 9', verification: 'dogrulandi' } as const;
/**
 * A tier rule also states its document version and the day it was read. The version id is left
 * out, as each test adds its own.
 */
const RULE = { target: 'kademe', ...SOURCED, documentVersion: '3', accessedOn: '2026-01-09' } as const;

test('rates count only while the rule, its sources and its version are verified', async () => {
  const { owner, version, versionId, db } = await catalogue();
  // The version row is read anew on every call; a row kept from the start would hide the later
  // change to the version.
  const read = () => {
    const row = findById({ db }, destekProgramVersions, versionId);
    return {
      tier: tierRuleOf(db, row)?.verified,
      criterion: criteriaOf(db, row)[0]?.verified,
      term: termsOf(db, row)[0]?.verified,
    };
  };
  // The null must follow the spread to replace the date in RULE. It is the only gap in this rule,
  // and enough to leave it unverified.
  const { id } = await owner.call('destekKatalog.ekKaydet', { ...RULE, versionId, accessedOn: null });
  await owner.call('destekKatalog.ekKaydet', {
    target: 'olcut',
    versionId,
    code: 'kosgeb_kaydi',
    kind: 'isletme',
    label: 'Kayıtlı işletme',
    ...SOURCED,
  });
  const term = { target: 'kosul', versionId, element: 'Makine', supportKind: 'geri_odemesiz' } as const;
  // The term is marked as verified but names no source, so it is expected to read as false.
  await owner.call('destekKatalog.ekKaydet', { ...term, verification: 'dogrulandi' });
  expect(read()).toEqual({ tier: false, criterion: true, term: false });

  const excluded = { excludedProgramCodes: '1507; 1511', supplierOnlyProgramCodes: '1505' };
  // This edit brings the reading date back through RULE, and the rule becomes verified. The
  // version is 1 because the record has been saved once.
  await owner.call('destekKatalog.ekKaydet', { ...RULE, ...excluded, versionId, id, version: 1 });
  expect(tierRuleOf(db, findById({ db }, destekProgramVersions, versionId))).toMatchObject({
    excludedProgramCodes: ['1507', '1511'],
    supplierOnlyProgramCodes: ['1505'],
    sourceLabel: '2026 · Esaslar md. 9',
    verified: true,
  });
  // Spreading the saved version keeps its id and version number, so this edits it instead of
  // adding one. The criterion, true until now, turns false although its own record is unchanged.
  await owner.call('destek.surumKaydet', { ...version, documentHash: null, verification: 'dogrulanmali' });
  expect(read()).toEqual({ tier: false, criterion: false, term: false });
});

test('every project counts in one tier, and an archived record comes back only where it still fits', async () => {
  const { owner, versionId, db } = await catalogue();
  const tier = (values: { tierNo: number; fromCount: number; toCount?: number }) =>
    owner.call('destekKatalog.ekKaydet', { target: 'kademe-satiri', versionId, rateText: '0.6', ...values });
  // Takes projects 1 to 5. Both ends belong to the tier, so the next one fails from 5 and fits
  // from 6.
  const first = await tier({ tierNo: 1, fromCount: 1, toCount: 5 });
  await expect(tier({ tierNo: 2, fromCount: 5 })).rejects.toThrow('1. kademeyle çakışıyor');
  await tier({ tierNo: 2, fromCount: 6 });
  // The second tier has no last project and runs on without end, so even the single place 9 falls
  // inside it.
  await expect(tier({ tierNo: 3, fromCount: 9, toCount: 9 })).rejects.toThrow('2. kademeyle çakışıyor');

  const change = { target: 'kademe-satiri', id: first.id, reason } as const;
  await owner.call('destekKatalog.ekDurum', { ...change, version: 1, status: 'arsiv' });
  // Takes the number of the archived tier. Restoring that one must then fail, and on the number:
  // it is compared before the ranges, which would cross too (1 to 5 against 1 to 3).
  await tier({ tierNo: 1, fromCount: 1, toCount: 3 });
  await expect(
    owner.call('destekKatalog.ekDurum', { ...change, version: 2, status: 'aktif' }),
  ).rejects.toThrow('1. kademe zaten var');

  const rule = await owner.call('destekKatalog.ekKaydet', { ...RULE, versionId });
  // A version has room for one active rule. Once that is archived, the reader finds none and gives
  // null.
  await expect(owner.call('destekKatalog.ekKaydet', { ...RULE, versionId })).rejects.toThrow('zaten var');
  await owner.call('destekKatalog.ekDurum', {
    target: 'kademe',
    id: rule.id,
    version: 1,
    status: 'arsiv',
    reason,
  });
  expect(tierRuleOf(db, findById({ db }, destekProgramVersions, versionId))).toBeNull();
});

test('a card tells of its call, its deadlines and what its sources lack', async () => {
  const { owner, program, versionId } = await catalogue('dogrulanmali');
  // The call names no version, so it shows under the programme's first one.
  const call = { programId: program.id, title: 'Çağrı', callStatus: 'acik', closesOn: '2026-01-31' } as const;
  const { id: callId } = await owner.call('destek.cagriKaydet', call);
  const due = (kind: 'on_kayit' | 'basvuru', dueOn: string) =>
    owner.call('destekKatalog.ekKaydet', { target: 'son-tarih', callId, kind, dueOn });
  // The later deadline is saved first, while the card is expected to list the earlier one first:
  // 14 January with -1 day left, then 15 January with 0, which is today.
  await due('basvuru', '2026-01-15');
  await due('on_kayit', '2026-01-14');
  const term = { target: 'kosul', versionId, element: 'Makine' } as const;
  await owner.call('destekKatalog.ekKaydet', { ...term, supportKind: 'geri_odemeli' });

  const shown = await owner.call('destekKatalog.kartlar', {
    institutionGroup: 'TUBITAK',
    applicantType: 'kobi',
  });
  expect(shown.attention).toHaveLength(1);
  const [card] = shown.cards;
  // The array of warnings must match in length as well, so a second warning would fail the test.
  expect(card).toMatchObject({
    applicantTypes: ['KOBİ', 'Büyük işletme'],
    state: { openForApplication: true },
    benefitNature: 'Geri ödemeli destek',
    warnings: [expect.stringContaining('"2026" sürümünün kaynağı doğrulanamadı: doğrulama')],
  });
  expect(card?.versions[0]?.calls[0]?.deadlines).toMatchObject([
    { daysLeft: -1, message: expect.stringContaining('geçti') },
    { daysLeft: 0, message: expect.stringContaining('(bugün)') },
  ]);
  expect((await owner.call('destekKatalog.kartlar', { institutionGroup: 'KOSGEB' })).cards).toEqual([]);
});

test('the call that counts is the first open one, else the one that opens last', () => {
  const call = (
    callStatus: 'acik' | 'kapandi' | 'yaklasan',
    opensOn: string | null,
    status: 'aktif' | 'arsiv' = 'aktif',
    closesOn: string | null = null,
  ) => ({
    callStatus,
    opensOn,
    closesOn,
    status,
  });
  // Fixes the day, so the cases below differ only in their calls.
  const counting = (...calls: Parameters<typeof latestCall>[0]) => latestCall(calls, '2026-01-15');
  const undated = call('kapandi', null);
  const old = call('kapandi', '2024-01-01');
  // Equal to old in every field. That is why toBe is used: it tells which of the two objects was
  // chosen, the first.
  const sameDay = call('kapandi', '2024-01-01');
  const open = call('acik', '2023-01-01');
  expect(counting(undated, old, sameDay)).toBe(old);
  expect(counting(old, open, call('acik', '2025-01-01'))).toBe(open);
  // An announced call wins over a closed one even without an opening date.
  const announced = call('yaklasan', null);
  expect(counting(old, announced)).toBe(announced);
  expect(counting(call('acik', '2025-01-01', 'arsiv'))).toBeNull();
  // Still marked as open, but it closed on 14 January, a day before the fixed date, so the call
  // that is really open counts.
  const forgotten = call('acik', '2022-01-01', 'aktif', '2026-01-14');
  expect(counting(forgotten, open)).toBe(open);
});

test('a call stays on the card when its version makes room for the next one', async () => {
  const { owner, program, version } = await catalogue();
  const call = { programId: program.id, callStatus: 'acik' } as const;
  await owner.call('destek.cagriKaydet', { ...call, versionId: version.id, title: 'Eski' });
  await owner.call('destek.surumKaydet', { programId: program.id, versionLabel: '2027' });
  const { id } = version;
  const change = { target: 'surum', id, version: version.version, status: 'arsiv', reason } as const;
  // Archives the version that the call names. The call itself stays active and must move to the
  // card of 2027.
  await owner.call('destek.katalogDurum', change);
  const { cards } = await owner.call('destekKatalog.kartlar', {});
  expect(cards[0]?.versions).toMatchObject([
    { version: { versionLabel: '2027' }, calls: [{ call: { title: 'Eski' } }] },
  ]);
});
