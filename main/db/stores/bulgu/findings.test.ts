/*
 * Exercises how findings are written, listed, counted and moved between statuses. Each test sets
 * up its own desk, which writes through upsertFindings and reads back through listBulgular, so
 * both sides are checked together. The minutes passed to `at` order the events, and later
 * expectations build on the versions and times that earlier steps left.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { listRecordHistory } from '../history.ts';
import {
  countFindings,
  countOpenPeriodless,
  countResolvedSince,
  type FindingsFilter,
  linkFindingTask,
  listAttentionFindings,
  listBulgular,
  listOpenFindingsByScopePrefix,
  setFindingStatus,
  severeOpenFindings,
} from './findings.ts';
import { type FindingInput, type FindingsWrite, upsertFindings } from './write-findings.ts';

/**
 * More than any test here writes, so `rows` holds every match.
 */
const ALL = { limit: 100, offset: 0 };

function desk() {
  const given = testBooks();
  const { db, at } = given;
  /** Writes findings named by their keys, all of one source. */
  const write = (
    minute: number,
    companyId: string | null,
    items: readonly (Partial<FindingInput> & { fingerprint: string })[],
    scope: Partial<FindingsWrite> = {},
  ) => {
    const { periodId = null, sourceType = 'veri_kalitesi', scopeKey = '' } = scope;
    const source = { companyId, periodId, sourceType, scopeKey };
    const texts = { severity: 'orta', title: '', description: '', action: '', figuresJson: '[]' } as const;
    // The minute gives both the time and the run id: a write at minute 2 has runId '2'.
    const none = { runId: `${minute}`, subType: null, sourceRef: null, basis: null, groupCode: 'veri' };
    // The order of the spreads matters: a scope can turn `resolveMissing` off, `source` then fills
    // in what the scope left out, and an item can replace any default.
    return upsertFindings(at(minute), {
      resolveMissing: true,
      ...scope,
      ...source,
      items: items.map((item) => ({ ...source, ...texts, ...none, ...item })),
    });
  };
  const listed = (filter: FindingsFilter = {}) => listBulgular(db, filter, ALL).rows;
  // Looks among archived companies too, and throws the key so that a failing test names the
  // finding it missed.
  const finding = (fingerprint: string) => {
    const found = listed({ yalnizAktifSirket: false }).find((row) => row.fingerprint === fingerprint);
    if (!found) throw new Error(fingerprint);
    return found;
  };
  return { ...given, write, listed, finding };
}

test('a finding that is found again keeps its row; only what says something new makes a version', () => {
  const { db, at, company, write, finding } = desk();
  const ada = company('ADA').id;
  expect(
    write(1, ada, [{ fingerprint: 'a', title: 'eski' }, { fingerprint: 'b' }, { fingerprint: 'a' }]),
  ).toMatchObject({
    created: 2,
  });
  // Key 'a' came twice in one write: it counts once, and the last entry wins over 'eski'.
  expect(finding('a').title).toBe('');
  expect(write(2, ada, [{ fingerprint: 'a' }, { fingerprint: 'b', title: 'yeni' }])).toMatchObject({
    unchanged: 1,
    updated: 1,
  });
  // Being seen again moves `lastSeen` and `runId` but leaves the version at 1.
  expect(finding('a')).toMatchObject({ version: 1, runId: '2', firstSeen: at(1).now, lastSeen: at(2).now });

  setFindingStatus(at(3), finding('a'), 'kabul', 'Biliniyor');
  expect(write(4, ada, [{ fingerprint: 'a', title: 'başka' }])).toMatchObject({
    keptAccepted: 1,
    resolved: 1,
  });
  // An accepted finding keeps its text: 'başka' isn't taken over, though `runId` moves on.
  expect(finding('a')).toMatchObject({ status: 'kabul', title: '', acceptedReason: 'Biliniyor', runId: '4' });
  expect(finding('b')).toMatchObject({ status: 'cozuldu', resolvedAt: at(4).now });

  // With `reopenResolved` off, a resolved finding that turns up again stays resolved and counts
  // under `keptAccepted`.
  expect(write(5, ada, [{ fingerprint: 'b' }], { reopenResolved: false })).toMatchObject({ keptAccepted: 1 });
  expect(finding('b').status).toBe('cozuldu');
  expect(write(6, ada, [{ fingerprint: 'b' }])).toMatchObject({ reopened: 1, resolved: 0 });
  expect(finding('b')).toMatchObject({ status: 'acik', resolvedAt: null, title: '', firstSeen: at(1).now });
  // Newest first: reopened at minute 6, resolved at 4, changed at 2, created at 1. Minute 5 left
  // no entry, so the finding now stands at version 4.
  expect(listRecordHistory(db, 'findings', finding('b').id).map(({ action }) => action)).toEqual([
    'status',
    'status',
    'update',
    'create',
  ]);
  linkFindingTask(at(7), finding('b').id, 4, 'görev');
  // The first link raised the version, so 4 is out of date.
  expect(() => linkFindingTask(at(7), finding('b').id, 4, 'başka')).toThrow(
    expect.objectContaining({ code: 'SURUM_CAKISMASI' }),
  );
});

test('an archived period is silent until it is restored', () => {
  const { db, at, company, period, write, listed } = desk();
  const ada = company('ADA').id;
  const { id } = period(ada, 2025);
  write(1, ada, [{ fingerprint: 'a', severity: 'kritik' }], { periodId: id });
  // The finding is 'kritik' so that both readers would show it; each applies the condition on
  // archived periods itself.
  const said = () => [listed().length, severeOpenFindings(db).length];
  const setStatus = (version: number, status: 'arsiv' | 'acik') =>
    saveWithHistory(fiscalPeriods, { id, version, status }, at(2), 'Yanlış dönem');
  // Only the period is saved, never the finding; each save raises its version, hence 1 and then 2.
  setStatus(1, 'arsiv');
  expect(said()).toEqual([0, 0]);
  setStatus(2, 'acik');
  expect(said()).toEqual([1, 1]);
});

// Company, period, source type and scope key together make a scope. The other four findings each
// differ from 'analiz' in at least one of these, so an empty write in its scope may resolve it
// alone.
test('a write resolves only what its own scope no longer finds', () => {
  const { company, period, write, listed } = desk();
  const ada = company('ADA').id;
  const periodId = period(ada, 2025).id;
  write(1, ada, [{ fingerprint: 'masa' }], { periodId, scopeKey: 'denetim-girdi:2025' });
  write(1, ada, [{ fingerprint: 'donemsiz' }]);
  write(1, ada, [{ fingerprint: 'kpi' }], { periodId, sourceType: 'kpi' });
  write(1, null, [{ fingerprint: 'mevzuat' }]);
  write(1, ada, [{ fingerprint: 'analiz' }], { periodId });
  expect(write(2, ada, [], { periodId, resolveMissing: false })).toMatchObject({ resolved: 0 });
  expect(write(3, ada, [], { periodId })).toMatchObject({ resolved: 1 });
  const open = () =>
    listed({ statuses: ['acik'] })
      .map(({ fingerprint }) => fingerprint)
      .sort();
  expect(open()).toEqual(['donemsiz', 'kpi', 'masa', 'mevzuat']);
  expect(write(4, ada, [], { periodId, scopeKey: 'denetim-girdi:2025' })).toMatchObject({ resolved: 1 });
  // This resolves 'mevzuat' but not 'donemsiz', which has no period either but belongs to a
  // company.
  write(4, null, []);
  expect(open()).toEqual(['donemsiz', 'kpi']);
});

test('findings of no company are seen in every scope, those of archived companies in none', () => {
  const { db, at, company, period, write, listed, finding } = desk();
  const [ada, bor, old] = [company('ADA').id, company('BOR').id, company('ESKI', 'arsiv').id];
  const periodId = period(ada, 2025).id;
  write(
    1,
    ada,
    [
      { fingerprint: 'a1', severity: 'bilgi' },
      { fingerprint: 'a2', severity: 'kritik' },
    ],
    { periodId },
  );
  write(2, bor, [{ fingerprint: 'b', severity: 'yuksek' }]);
  write(3, null, [{ fingerprint: 'n', severity: 'yuksek' }]);
  write(4, old, [{ fingerprint: 'o', severity: 'kritik' }]);
  const keys = (filter: FindingsFilter) => listed(filter).map(({ fingerprint }) => fingerprint);
  // An empty status list filters nothing. Severity decides first, then the latest seen: 'n' at
  // minute 3 stands before 'b' at minute 2.
  expect(keys({ statuses: [] })).toEqual(['a2', 'n', 'b', 'a1']);
  expect(keys({ yalnizAktifSirket: false, severities: ['kritik'] })).toEqual(['o', 'a2']);
  // An empty scope differs from an absent one: it leaves only the findings of no company.
  expect([keys({ companyScope: [ada] }), keys({ companyScope: [] })]).toEqual([['a2', 'n', 'a1'], ['n']]);
  // A single company replaces the scope, so 'b' appears though BOR isn't in it, and 'n' drops out.
  expect(keys({ companyId: bor, companyScope: [ada] })).toEqual(['b']);
  expect(listBulgular(db, {}, { limit: 1, offset: 1 })).toMatchObject({
    rows: [{ fingerprint: 'n' }],
    total: 4,
  });
  expect(listAttentionFindings(db, {}, 2).map(({ fingerprint }) => fingerprint)).toEqual(['a2', 'n']);
  // 'n' is severe too but has no company to be listed under.
  expect(severeOpenFindings(db)).toMatchObject([
    { companyId: ada, severity: 'kritik' },
    { companyId: bor, severity: 'yuksek' },
  ]);

  // The given period is set aside, not combined: 'b' and 'n' are the open findings without one.
  expect(countOpenPeriodless(db, { periodId })).toBe(2);
  setFindingStatus(at(5), finding('b'), 'cozuldu', 'Düzeltildi');
  // The limit is inclusive: 'b', resolved at minute 5, counts since 5 but not since 6. The status
  // in the filter is overridden.
  expect([at(5), at(6)].map(({ now }) => countResolvedSince(db, { statuses: ['acik'] }, now))).toEqual([
    1, 0,
  ]);
  // The scope also lets in 'n', which differs from 'b' only in status, so there are two
  // combinations.
  expect(countFindings(db, { companyScope: [bor], groups: ['veri'] })).toHaveLength(2);
});

test('the open findings of one source are found by the beginning of their scope', () => {
  const { db, company, write } = desk();
  const companyId = company('ADA').id;
  // Each key is a scope of its own, so these writes don't resolve one another's findings.
  for (const scopeKey of ['mutabakat:1:120', 'mutabakat:1:320', 'beyan:kdv'])
    write(1, companyId, [{ fingerprint: scopeKey }], { scopeKey });
  const found = (scopePrefix: string) =>
    listOpenFindingsByScopePrefix(db, { companyId, periodId: null, sourceType: 'veri_kalitesi', scopePrefix })
      .length;
  // The prefix may end inside a part of the key: 'mutabakat:1:3' finds 'mutabakat:1:320'.
  expect([found('mutabakat:1:'), found('mutabakat:1:3'), found('')]).toEqual([2, 1, 3]);
});
