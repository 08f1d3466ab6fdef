/*
 * Checks what a new write of a source's findings makes of those that earlier writes and users left
 * in the books. Each test opens books of its own, sends whole requests through bulgulariYaz and
 * reads the returned counts or the stored findings. The number given to `at` puts the steps in
 * order, so a later write meets what the earlier ones stored. Where a user's acceptance matters,
 * setFindingStatus sets it between two writes.
 */
import { expect, test } from 'vitest';
import { kaynakliSayi } from '#engine/bulgu/item.ts';
import type { FindingSource } from '#shared/bulgu/sources.ts';
import { D } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { auditLog, findings } from '../db/schema/index.ts';
import { listBulgular, setFindingStatus, severeOpenFindings } from '../db/stores/bulgu/findings.ts';
import { testBooks } from '../testing/test-books.ts';
import { bulgulariYaz, type FindingItem } from './write.ts';

test('one finding is kept for each key, the most severe; a write that changes nothing leaves no audit row', () => {
  const { db, at, company } = testBooks();
  // The items share one key, so only severity and place in the list decide which of them is kept.
  const item = (severity: FindingItem['severity'], title: string): FindingItem => ({
    anahtar: 'a',
    severity,
    title,
    description: '',
    action: '',
    basis: '',
    sourceRef: null,
  });
  const request = {
    companyId: company('ADA').id,
    periodId: null,
    runId: null,
    restsOn: [],
    unjudged: [],
    sourceType: 'kpi' as const,
    items: [item('orta', '1'), item('kritik', '2'), item('kritik', '3')],
  };
  const audited = () => db.select().from(auditLog).all().length;
  // '2' displaces '1' because kritik ranks before orta; '3' is only equal to '2' and leaves it in
  // place.
  expect(bulgulariYaz(at(1), request)).toMatchObject({ created: 1 });
  expect(audited()).toBe(1);
  expect(bulgulariYaz(at(2), request)).toMatchObject({ unchanged: 1 });
  expect(audited()).toBe(1);
  // The empty basis of the request is stored as null.
  expect(db.select().from(findings).all()).toMatchObject([
    { title: '2', basis: null, groupCode: 'mali_durum' },
  ]);
});

const till: FindingItem = {
  anahtar: 'kasa',
  severity: 'kritik',
  title: 'Kasa eksi',
  description: '',
  action: '',
  basis: '',
  sourceRef: null,
};

test('what a longer period of the year no longer shows is open in its own period only', () => {
  const { db, at, company, period } = testBooks();
  const companyId = company('ADA').id;
  const [nineMonths, year, nextYear] = [
    period(companyId, 2025, 9),
    period(companyId, 2025, 12),
    period(companyId, 2026, 3),
  ];
  const write = (minute: number, periodId: string, items: FindingItem[], unjudged: string[] = []) =>
    bulgulariYaz(at(minute), {
      companyId,
      periodId,
      unjudged,
      runId: null,
      restsOn: [],
      sourceType: 'hesap_risk',
      items,
    });
  // Without a period the list leaves out what a longer period of the same year has judged and not
  // found; with one it shows that period's own findings.
  const open = (periodId?: string) =>
    listBulgular(
      db,
      { companyId, statuses: ['acik'], ...(periodId && { periodId }) },
      { limit: 9, offset: 0 },
    ).total;
  write(1, nineMonths.id, [till]);
  // An empty write for March 2026 must not settle a finding of 2025: only periods of the same year
  // supersede each other.
  write(2, nextYear.id, []);
  expect([open(), severeOpenFindings(db).length]).toEqual([1, 1]);
  // Closed books may not tell.
  write(3, year.id, [], [till.anahtar]);
  expect([open(), severeOpenFindings(db).length]).toEqual([1, 1]);
  // Now the key is judged and missing, so the year's verdict stands even against the nine months'
  // write that follows.
  write(3, year.id, []);
  write(4, nineMonths.id, [till]);
  expect([open(), severeOpenFindings(db).length, open(nineMonths.id), open(year.id)]).toEqual([0, 0, 1, 0]);
  // The books were closed after they had told.
  write(5, year.id, [], [till.anahtar]);
  expect(open()).toBe(0);
});

test.each([
  ['adds up since January', '{"since":"2025-01-01"}', 0],
  ['tells its own months alone', '{}', 1],
])('what the second quarter’s trial balance no longer shows, where it %s', (_, sourceInfoJson, open) => {
  const { db, at, company, periodOfDays, mizan, run } = testBooks();
  const companyId = company('ADA').id;
  const quarters = [
    periodOfDays(companyId, '2025-01-01', '2025-03-31'),
    periodOfDays(companyId, '2025-04-01', '2025-06-30'),
  ];
  // The first pass writes the till for the first quarter, the second writes nothing for the next
  // one. Only the second trial balance carries the case's source info, which decides whether its
  // silence counts for January to March.
  for (const [index, period] of quarters.entries())
    bulgulariYaz(at(index), {
      companyId,
      periodId: period.id,
      runId: run(mizan(period, index, { sourceInfoJson: index ? sourceInfoJson : null }), index).id,
      restsOn: [],
      unjudged: [],
      sourceType: 'hesap_risk',
      items: index ? [] : [till],
    });
  expect(severeOpenFindings(db)).toHaveLength(open);
});

// Acceptance of 40.000 holds up to 79.999 and ends at 80.000, twice the amount. A higher severity
// ends it at any amount, here at an unchanged 40.000; a lower one does not.
test.each<[now: number, severity: FindingItem['severity'], outcome: object]>([
  [40_000, 'orta', { keptAccepted: 1 }],
  [79_999, 'orta', { keptAccepted: 1 }],
  [80_000, 'orta', { reopened: 1 }],
  [40_000, 'yuksek', { reopened: 1 }],
  [10_000, 'dusuk', { keptAccepted: 1 }],
])('an accepted finding of 40.000 that is found again with %d, %s', (now, severity, outcome) => {
  const { db, at, company } = testBooks();
  const companyId = company('ADA').id;
  const write = (minute: number, amount: number, item: Partial<FindingItem>) =>
    bulgulariYaz(at(minute), {
      companyId,
      periodId: null,
      runId: null,
      restsOn: [],
      unjudged: [],
      sourceType: 'kpi',
      items: [
        {
          ...till,
          ...item,
          figures: [kaynakliSayi('Bakiye', D(amount), 'para', { table: 't', id: '1', label: '' })],
        },
      ],
    });
  const rows = () => db.select().from(findings).all();
  // Some name their amount only in words.
  const inWords = (amount: number) => ({
    anahtar: 'söz',
    figures: [],
    description: `Aşan ${formatTRY(amount)}\nSınır ${formatTRY(1)}`,
  });
  // The same case runs with the amount in the figures, then under another key with the amount only
  // in the description.
  for (const words of [false, true]) {
    const item = (amount: number) => (words ? inWords(amount) : {});
    write(1, 40_000, { severity: 'orta', ...item(40_000) });
    for (const finding of rows())
      if (finding.status === 'acik') setFindingStatus(at(2), finding, 'kabul', 'Küçük');
    expect(write(3, now, { severity, ...item(now) })).toMatchObject(outcome);
  }
});

// Acceptance passes from ten months to a longer period while the amount stays below its double,
// but not back to six months. For kapanis it reaches month 11 and stops at month 12.
test.each<[source: FindingSource, months: number, now: number, status: string]>([
  ['hesap_risk', 12, 50_000, 'kabul'],
  ['hesap_risk', 12, 80_000, 'acik'],
  ['hesap_risk', 6, 40_000, 'acik'],
  ['kapanis', 11, 50_000, 'kabul'],
  ['kapanis', 12, 50_000, 'acik'],
])('40.000 of %s accepted in the books of ten months are in those of %d, with %d, %s', (...row) => {
  const [sourceType, months, now, status] = row;
  const { db, at, company, period } = testBooks();
  const companyId = company('ADA').id;
  const write = (minute: number, periodId: string, amount: number) =>
    bulgulariYaz(at(minute), {
      companyId,
      periodId,
      runId: null,
      restsOn: [],
      unjudged: [],
      sourceType,
      items: [{ ...till, figures: [], description: formatTRY(amount) }],
    });
  write(1, period(companyId, 2025, 10).id, 40_000);
  for (const finding of db.select().from(findings).all())
    setFindingStatus(at(2), finding, 'kabul', 'Fatura aralıkta');
  const { id: periodId } = period(companyId, 2025, months);
  write(3, periodId, now);
  const [found] = listBulgular(db, { companyId, periodId }, { limit: 9, offset: 0 }).rows;
  // The reason travels with the acceptance; a finding that is open in the new period has none.
  expect(found).toMatchObject({ status, acceptedReason: status === 'kabul' ? 'Fatura aralıkta' : null });
});
