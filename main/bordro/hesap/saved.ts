// Saved calculations. What is stored is computed here, from the input; the window's result is never taken.
import { z } from 'zod';
import type { bordroArsivle, bordroKaydet, bordroListe } from '#shared/contracts/bordro/hesap.ts';
import { payrollCalculationSchema } from '#shared/contracts/bordro/inputs.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { basisJson, outdatedBy } from '#shared/money/settled.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { payrollCalculations } from '../../db/schema/index.ts';
import {
  listPayrollCalculations,
  type PayrollCalculationRow,
} from '../../db/stores/bordro/payroll-calculations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { loadLedger } from '../ledger.ts';
import { computeRecord } from './compute.ts';

const TABLE = 'payroll_calculations';

export function requireCalculation(
  ctx: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  id: string | null,
): PayrollCalculationRow {
  const row = id && findById(ctx, payrollCalculations, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı bordro hesabı'));
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

const monthSchema = z.object({ cumulativeAfter: figureDtoSchema });
const monthResults = z.union([
  z.object({ rows: z.array(z.object({ result: monthSchema.nullable() })) }),
  z.object({ payroll: monthSchema }),
  monthSchema,
]);

function monthEndBases({ resultJson }: PayrollCalculationRow): (number | null)[] {
  const { data } = monthResults.safeParse(parseJson(resultJson));
  if (!data) return [];
  const months =
    'rows' in data ? data.rows.map(({ result }) => result) : ['payroll' in data ? data.payroll : data];
  return months.map((month) => {
    const { value, status } = month?.cumulativeAfter ?? {};
    return value && status === 'kesin' ? decimalToMinor(D(value)) : null;
  });
}

export const toCalculation = ({ db }: HandlerContext, row: PayrollCalculationRow) => ({
  ...row,
  companyName: (row.companyId && getCompany(db, row.companyId)?.name) ?? null,
  input: JSON.parse(row.inputJson),
  monthEndBasesMinor: monthEndBases(row),
});

/** Why a saved amount is another one today: a legal value behind it was corrected. */
export function outdatedCalculation(db: Db, row: PayrollCalculationRow): string | null {
  const { kind, title, inputJson, headlineMinor } = row;
  const { data } = payrollCalculationSchema.safeParse({ kind, input: parseJson(inputJson) });
  if (!data || headlineMinor === null) return null;
  const { headline } = computeRecord(loadLedger(db), data);
  const basisOf = (amount: string) => ({ 'hesaplanan tutar': amount });
  return outdatedBy(
    `Kayıtlı "${title}" hesabı`,
    basisOf(formatMoneyMinor(headlineMinor)),
    basisOf(headline ? formatTRY(headline) : 'hesaplanamıyor'),
    'Hesabı açıp yeniden kaydedin.',
  );
}

export function saveCalculation(
  { companyId, calculation, title, note }: InputOf<typeof bordroKaydet>,
  ctx: HandlerContext,
) {
  const { kind, input } = calculation;
  if (companyId) requireActiveCompany(ctx, companyId);
  else if (kind === 'toplu')
    throw fieldError(
      'companyId',
      'Toplu bordro bir şirkete bağlı kaydedilir; üst çubuktan şirketi seçip yeniden deneyin.',
      {
        issue: 'Toplu bordro için şirket seçin.',
      },
    );
  const { result, period, headline, errors, summary } = computeRecord(loadLedger(ctx.db), calculation);
  if (errors.length)
    throw new ZvError('DOGRULAMA', `Hesap yapılamadığı için kaydedilemez. ${errors.join(' ')}`);
  const facts = { kind, title, period, unverified: summary.unverified };
  const row = saveWithHistory(
    payrollCalculations,
    {
      ...facts,
      companyId,
      note,
      inputJson: canonicalJson(input),
      resultJson: canonicalJson(result),
      basisJson: basisJson({}),
      parametersJson: canonicalJson(summary.parameters),
      headlineMinor: headline && decimalToMinor(headline),
    },
    ctx.repo,
    'Bordro hesabı kaydedildi',
  );
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after: { ...facts, input } });
  return toCalculation(ctx, row);
}

export const listCalculations = (
  { companyId, kind, status }: InputOf<typeof bordroListe>,
  { db, scope }: HandlerContext,
) =>
  listPayrollCalculations(db, {
    companyId,
    companyIds: companyIdsInReach({ db, scope }),
    kind,
    statuses: status && [status],
  });

export function archiveCalculation(
  { id, version, reason }: InputOf<typeof bordroArsivle>,
  ctx: HandlerContext,
) {
  const row = requireCalculation(ctx, id);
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
