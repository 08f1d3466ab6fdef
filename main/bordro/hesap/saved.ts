// Saved calculations. What is stored is computed here, from the input; the window's result is never taken.
import { PAYROLL_PARAMETER_GROUPS } from '#shared/bordro/parameter-views.ts';
import type { bordroArsivle, bordroKaydet, bordroListe } from '#shared/contracts/bordro/hesap.ts';
import { payrollCalculationSchema } from '#shared/contracts/bordro/inputs.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { type Basis, basisJson, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { payrollCalculations } from '../../db/schema/index.ts';
import {
  listPayrollCalculations,
  type PayrollCalculationRow,
} from '../../db/stores/bordro/payroll-calculations.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { loadLedger, type PayrollLedger } from '../ledger.ts';
import { type ComputedRecord, computeRecord } from './compute.ts';
import { correctedBefore, leftOverExtras, monthEndBases } from './month-end.ts';

const TABLE = 'payroll_calculations';

/**
 * Gives the row or throws, so callers need no check of their own. An empty id, null and an unknown
 * id end in the same error. A row of a company must also pass the access check; one without a
 * company has nothing to check against.
 */
export function requireCalculation(
  ctx: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  id: string | null,
): PayrollCalculationRow {
  const row = id && findById(ctx, payrollCalculations, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı bordro hesabı'));
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * The row as the window gets it, with the input parsed and what is derived from it. The outdated
 * text is worked out anew at each call and isn't stored.
 */
export const toCalculation = ({ db }: HandlerContext, row: PayrollCalculationRow) => ({
  ...row,
  companyName: (row.companyId && getCompany(db, row.companyId)?.name) ?? null,
  input: JSON.parse(row.inputJson),
  monthEndBasesMinor: monthEndBases(row),
  leftOverExtrasMinor: leftOverExtras(db, row),
  outdated: outdatedCalculations(db, [row]).get(row.id) ?? null,
});

/**
 * An amount that can't be computed gets a text too, so it differs from a saved figure and shows up
 * in the comparison.
 */
const amountText = (value: Decimal | null) => (value ? formatTRY(value) : 'hesaplanamıyor');
/** All that an earlier build kept of a result. */
const HEADLINE = 'hesaplanan tutar';

/**
 * Amounts are kept as formatted texts by name. The comparison is thus one of texts, and a
 * difference that the formatting hides doesn't make a record outdated.
 */
const basisOf = ({ amounts }: Pick<ComputedRecord, 'amounts'>): Basis =>
  Object.fromEntries(Object.entries(amounts).map(([name, { value }]) => [name, amountText(value)]));

/**
 * Computes the saved input again with today's ledger and compares the texts of then and now.
 */
function outdatedBecause(ledger: PayrollLedger, row: PayrollCalculationRow): string | null {
  const { kind, title, inputJson, headlineMinor } = row;
  const { data } = payrollCalculationSchema.safeParse({ kind, input: parseJson(inputJson) });
  // Input that no longer fits the schema, or a record without a headline, leaves nothing to
  // compare, so nothing is claimed about it.
  if (!data || headlineMinor === null) return null;
  const today = computeRecord(ledger, data);
  const kept = storedBasis(row) ?? {};
  // A record without a kept basis is compared by its headline alone. That is why HEADLINE is added
  // to today's amounts each time.
  return outdatedBy(
    `Kayıtlı "${title}" hesabı`,
    Object.keys(kept).length ? kept : { [HEADLINE]: formatMoneyMinor(headlineMinor) },
    { ...basisOf(today), [HEADLINE]: amountText(today.headline) },
    'Hesabı açıp yeniden kaydedin.',
  );
}

const PAYROLL_CODES = PAYROLL_PARAMETER_GROUPS.flatMap(({ codes }) => codes);

/** Why saved amounts are others today, by the calculation: a legal value or the month before them was corrected. */
export function outdatedCalculations(
  db: Db,
  rows: readonly Pick<PayrollCalculationRow, 'id' | 'companyId' | 'period' | 'kind' | 'createdAt'>[],
): ReadonlyMap<string, string> {
  // Read once for all rows. Only rows touched by a later change are computed again: for the period
  // 2026-08, a value valid from 2026-08-01 sorts before "2026-08~" and counts, one from 2026-09-01
  // doesn't.
  const versions = listLegalParameterVersions(db, { codes: PAYROLL_CODES });
  // Interest runs beyond the day of the claims. A month or a year sorts before its days, and "~" after them.
  const touched = rows.filter(({ period, kind, createdAt }) =>
    versions.some(
      ({ updatedAt, validFrom }) => updatedAt > createdAt && (kind === 'iscilik' || validFrom < `${period}~`),
    ),
  );
  const corrected = correctedBefore(db, rows);
  // Without a touched row, neither the ledger nor a new calculation is needed.
  if (!touched.length) return corrected;
  const ledger = loadLedger(db);
  // Later entries of a Map win, so a message about a legal value replaces the one about the month
  // before for the same id. When the new calculation finds no difference, the empty list leaves
  // that earlier message in place.
  return new Map([
    ...corrected,
    ...touched.flatMap(({ id }) => {
      // The rows that come in may lack the input and the basis, so the full row is fetched.
      const row = findById({ db }, payrollCalculations, id);
      const outdated = row && outdatedBecause(ledger, row);
      return outdated ? [[id, outdated] as const] : [];
    }),
  ]);
}

/**
 * Checks the company, computes, refuses a result with errors, and only then writes the record and
 * its audit entry.
 */
export function saveCalculation(
  { companyId, calculation, title, note }: InputOf<typeof bordroKaydet>,
  ctx: HandlerContext,
) {
  const { kind, input } = calculation;
  // Without a company only the staff payroll is refused; the other kinds may be saved unattached.
  if (companyId) requireActiveCompany(ctx, companyId);
  else if (kind === 'toplu')
    throw fieldError(
      'companyId',
      'Toplu bordro bir şirkete bağlı kaydedilir; üst çubuktan şirketi seçip yeniden deneyin.',
      {
        issue: 'Toplu bordro için şirket seçin.',
      },
    );
  const computed = computeRecord(loadLedger(ctx.db), calculation);
  const { result, period, headline, errors, summary } = computed;
  if (errors.length)
    throw new ZvError('DOGRULAMA', `Hesap yapılamadığı için kaydedilemez. ${errors.join(' ')}`);
  // Shared by the row and the audit entry, so that the two tell the same.
  const facts = { kind, title, period, unverified: summary.unverified };
  // The result, its basis and the parameters come from one computeRecord call and belong together.
  // A null headline stays null, and outdatedBecause later passes over such a row.
  const row = saveWithHistory(
    payrollCalculations,
    {
      ...facts,
      companyId,
      note,
      inputJson: canonicalJson(input),
      resultJson: canonicalJson(result),
      basisJson: basisJson(basisOf(computed)),
      parametersJson: canonicalJson(summary.parameters),
      headlineMinor: headline && decimalToMinor(headline),
    },
    ctx.repo,
    'Bordro hesabı kaydedildi',
  );
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after: { ...facts, input } });
  return toCalculation(ctx, row);
}

export function listCalculations(
  { companyId, kind, status }: InputOf<typeof bordroListe>,
  { db, scope }: HandlerContext,
) {
  const companyIds = companyIdsInReach({ db, scope });
  const rows = listPayrollCalculations(db, { companyId, companyIds, kind, statuses: status && [status] });
  // Only active rows are examined. Archived ones have no entry in the map and get null below.
  const outdated = outdatedCalculations(
    db,
    rows.filter((row) => row.status === 'aktif'),
  );
  return rows.map((row) => ({ ...row, outdated: outdated.get(row.id) ?? null }));
}

export function archiveCalculation(
  { id, version, reason }: InputOf<typeof bordroArsivle>,
  ctx: HandlerContext,
) {
  // Checks access before the change and keeps the old status for the audit entry.
  const row = requireCalculation(ctx, id);
  // Only an active record can be archived; the caller's version goes along with the change.
  const archived = changeStatus(ctx, payrollCalculations, row, { version, status: 'arsiv', reason }, [
    'aktif',
  ]);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId: row.companyId,
    before: { status: row.status },
    after: { status: 'arsiv' },
    reason,
  });
  return toCalculation(ctx, archived);
}
