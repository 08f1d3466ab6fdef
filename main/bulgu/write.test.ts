import { expect, test } from 'vitest';
import { auditLog, findings } from '../db/schema/index.ts';
import { testBooks } from '../testing/test-books.ts';
import { bulgulariYaz, type FindingItem } from './write.ts';

test('one finding is kept for each key, the most severe; a write that changes nothing leaves no audit row', () => {
  const { db, at, company } = testBooks();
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
    sourceType: 'kpi' as const,
    items: [item('orta', '1'), item('kritik', '2'), item('kritik', '3')],
  };
  const audited = () => db.select().from(auditLog).all().length;
  expect(bulgulariYaz(at(1), request)).toMatchObject({ created: 1 });
  expect(audited()).toBe(1);
  expect(bulgulariYaz(at(2), request)).toMatchObject({ unchanged: 1 });
  expect(audited()).toBe(1);
  expect(db.select().from(findings).all()).toMatchObject([
    { title: '2', basis: null, groupCode: 'mali_durum' },
  ]);
});
