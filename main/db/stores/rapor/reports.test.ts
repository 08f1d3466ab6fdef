/*
 * Saves five reports that differ in their company, their list of companies and their maker, each
 * with an entry in the share log. Both lists are then read as different viewers, and two shares
 * without a report are added on the way, on which the later checks depend.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { generatedReports, shareLog, users } from '../../schema/index.ts';
import { listGeneratedReports } from './generated-reports.ts';
import { listShareLog } from './share-log.ts';

test('nobody sees a report, or its sharing, that tells of a company outside their scope', () => {
  const { db, repo, at, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const user = (username: string) =>
    saveWithHistory(users, { username, displayName: username, passwordHash: '', role: 'personel' }, repo).id;
  const [ayse, can] = [user('ayse'), user('can')];
  const report = (title: string, companyId: string | null, all: readonly string[], by = ayse) => {
    const file = {
      format: 'pdf',
      filePath: '',
      fileName: '',
      sizeBytes: 1,
      sha256: '',
      filtersJson: '{}',
    } as const;
    const covers = { companyId, companyIdsJson: JSON.stringify(all), moduleId: 'analiz', reportCode: 'oran' };
    const { id } = saveWithHistory(generatedReports, { title, ...covers, ...file }, { ...repo, userId: by });
    // The share is ayse's even where can made the report, so the checks below show that it follows
    // the report and not the one who shared it.
    share({ generatedReportId: id, companyId });
  };
  const share = (values: Partial<typeof shareLog.$inferInsert>, minute = 0) =>
    insertRows(db, shareLog, [
      {
        id: newId(),
        channel: 'pano',
        result: 'basarili',
        userId: ayse,
        createdAt: at(minute).now,
        ...values,
      },
    ]);
  report('ada', ada, [ada]);
  report('ikisi', ada, [ada, bor]);
  report('grup', null, [ada, bor]);
  report('ayse', null, []);
  report('can', null, [], can);

  const seen = (scope: string[] | null, viewerId: string | null, companyId?: string) =>
    listGeneratedReports(db, { scope, viewerId, companyId, limit: 10 })
      .map(({ title }) => title)
      .join(' ');
  expect(seen(null, null)).toBe('can ayse grup ikisi ada');
  // 'ikisi' has ADA as its company but lists BOR too, which is enough to hide it.
  expect(seen([ada], ayse)).toBe('ayse ada');
  expect(seen([ada, bor], can)).toBe('can grup ikisi ada');
  // An empty scope still leaves can his report without companies. A viewer of null equals no maker
  // in SQL, so nothing is left.
  expect([seen([], can), seen([], null)]).toEqual(['can', '']);
  // 'grup' has no company of its own and is found through its list.
  expect(seen(null, null, bor)).toBe('grup ikisi');

  const shares = (scope: string[] | null, viewerId: string | null, range = {}) =>
    listShareLog(db, { scope, viewerId, limit: 20, ...range })
      .map(({ reportTitle }) => reportTitle ?? '-')
      .sort();
  expect(shares([ada], ayse)).toEqual(['ada', 'ayse']);
  // Minute 5 sets this share and the next apart from the earlier ones at minute 0, for the time
  // ranges below.
  share({ companyId: bor, channel: 'eposta_smtp' }, 5);
  share({ userId: can }, 5);
  expect([shares([bor], ayse), shares([ada], can), shares([], null)]).toEqual([
    ['-', 'ayse'],
    ['-', 'ada', 'can'],
    [],
  ]);
  expect(shares(null, null, { fromIso: at(5).now })).toEqual(['-', '-']);
  // The end is exclusive: shares made exactly at minute 5 fall outside 4 to 5.
  expect(shares(null, null, { fromIso: at(4).now, toIso: at(5).now })).toEqual([]);
  expect(listShareLog(db, { channel: 'eposta_smtp', limit: 5 })).toMatchObject([
    { userName: 'ayse', reportTitle: null },
  ]);
});
