/*
 * Checks two things on test books that each test sets up for itself. The first test saves the same
 * three records as tax, payroll and other calculations, and compares how the three lists treat the
 * one without a company. The second follows the revisions of snapshots and what the list of
 * current calculations leaves out.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { calculations, payrollCalculations, taxCalculations } from '../../schema/index.ts';
import { listPayrollCalculations } from '../bordro/payroll-calculations.ts';
import { latestMonthlyVat, listTaxCalculations } from '../vergi/tax-calculations.ts';
import { insertCalcSnapshot, listCurrentCalculations } from './calc-snapshots.ts';
import { listCalculations } from './calculations.ts';

/**
 * Shared by all records, as the tests compare titles and ids and not these texts.
 */
const JSONS = { inputJson: '{"mod":"donem"}', resultJson: '{}', sourcesJson: '[]', basisJson: '{}' };

test('what was calculated for no company shows in the lists of companies, as each list has it', () => {
  const { db, repo, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  // Saves one record per table for no company, for ADA and for BOR, in this order. The title tells
  // whose it is, with 'yok' for no company.
  for (const companyId of [null, ada, bor]) {
    const title = companyId === ada ? 'ada' : companyId === bor ? 'bor' : 'yok';
    const tax = { companyId, title, kind: 'kdv', periodLabel: '2025-03', asOf: '2025-03-31', summary: '' };
    saveWithHistory(taxCalculations, { ...tax, ...JSONS }, repo);
    const payroll = { companyId, title, kind: 'brut_net', period: '2025-03', parametersJson: '[]' } as const;
    saveWithHistory(payrollCalculations, { ...payroll, ...JSONS }, repo);
    saveWithHistory(calculations, { companyId, title, kind: 'kredi', ...JSONS }, repo);
  }
  // One string shows both which rows came and in what order.
  const titles = (rows: readonly { title: string }[]) => rows.map(({ title }) => title).join(' ');
  const tax = (filter: Parameters<typeof listTaxCalculations>[1]) => titles(listTaxCalculations(db, filter));
  const payroll = (filter: Parameters<typeof listPayrollCalculations>[1]) =>
    titles(listPayrollCalculations(db, filter));
  const other = (filter: Parameters<typeof listCalculations>[1]) => titles(listCalculations(db, filter));

  // For a single company the tax list adds the record of no company, and the payroll list doesn't.
  expect([tax({ companyId: ada }), payroll({ companyId: ada })]).toEqual(['ada yok', 'ada']);
  const none = { companyIds: [] };
  // An empty list of companies doesn't mean all of them: only the record of no company is left.
  expect([tax(none), payroll(none), other(none)]).toEqual(['yok', 'yok', 'yok']);
  const onlyBor = { companyIds: [bor], includeIndependent: false, includeUnassigned: false };
  // With both flags off, that record goes too.
  expect([tax(onlyBor), payroll(onlyBor), other(onlyBor)]).toEqual(['bor', 'bor', 'bor']);
  // No filter, or null for the companies, gives all three, the last saved first.
  expect([tax({}), payroll({ companyIds: null }), other({})]).toEqual(Array(3).fill('bor ada yok'));
  // An empty list of ids finds nothing, and `independentOnly` wins over the companies named beside
  // it.
  expect([tax({ ids: [] }), other({ independentOnly: true, companyIds: [bor] })]).toEqual(['', 'yok']);
  // The company's own record is chosen, though one of no company has the same period.
  expect(latestMonthlyVat(db, ada, '2025-03')?.title).toBe('ada');
});

test('each snapshot of a record is its next revision and replaces the one before', () => {
  const { db, repo, company } = testBooks();
  const companyId = company('ADA').id;
  // Saves a snapshot in which only the record, the replaced revision and the company vary.
  const keep = (sourceId: string, supersedesId?: string, ofCompany: string | null = companyId) => {
    const rules = {
      documentLinksJson: '[]',
      parameterRefsJson: '[]',
      engineVersion: '1',
      asOf: '2025-12-31',
    };
    const result = { inputJson: '{}', resultJson: '{}', resultHash: '', diffJson: null, reason: '' };
    const source = {
      sourceTable: 'calculations',
      sourceId,
      companyId: ofCompany,
      calcKind: 'kredi',
      supersedesId,
    };
    return insertCalcSnapshot(repo, { ...source, ...rules, ...result });
  };
  const first = keep('a');
  const second = keep('a');
  expect(second).toMatchObject({
    revision: 2,
    supersedesId: first.id,
    createdAt: repo.now,
  });
  // A replaced snapshot that is named wins over the default, so revision 3 points to the first and
  // not to the second.
  const third = keep('a', first.id);
  expect(third).toMatchObject({ revision: 3, supersedesId: first.id });
  const other = keep('b');
  // Many later snapshots of no company must neither show in the company's list nor crowd out its
  // own.
  for (let independent = 0; independent < 500; independent++) keep(`c${independent}`, undefined, null);
  const archived = { companyId, title: '', kind: 'kredi', status: 'arsiv', ...JSONS } as const;
  // This record is archived, so its snapshot has to stay out of the list. 'a' and 'b' have no row
  // in `calculations` and still count, as only a record found archived is left out.
  keep(saveWithHistory(calculations, archived, repo).id);
  // One row per record: 'a' appears with its third revision alone. Where creation times are equal
  // the higher revision comes first, so 3 stands before 1.
  expect(listCurrentCalculations(db, companyId).map(({ id }) => id)).toEqual([third.id, other.id]);
});
