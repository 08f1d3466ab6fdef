/*
 * Works out the instalments of a loan that is only being considered and sets them beside what the
 * company already owes each month. The entered terms become an amortization plan, the cash records
 * supply the existing payments, and monthlyLoad joins the two. A user who may not read loans still
 * gets the plan, with the reason for the refusal going where the payments would.
 */
import { productLabel } from '#shared/banka/kredi/product.ts';
import { takenUpAs } from '#shared/banka/kredi/taken-up.ts';
import { offerIntervalMonths } from '#shared/banka/kredi/terms.ts';
import { interestDue } from '#shared/banka/maliyet/loan-service.ts';
import { amortizationPlan } from '#shared/banka/plan/amortization.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { CreditTrialInput } from '#shared/karar/deneme/inputs.ts';
import { monthlyLoad } from '#shared/karar/deneme/monthly-load.ts';
import type { CreditTrialResult } from '#shared/karar/deneme/results.ts';
import { inputSource, moneyCell } from '#shared/karar/hesap/output.ts';
import { D, HUNDRED } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { loadNakitData } from '../../nakit/records/cash-data.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { closedRecords } from '../access.ts';

export function computeCreditTrial(
  ctx: HandlerContext,
  companyId: string,
  input: CreditTrialInput,
): CreditTrialResult {
  requireCompany(ctx.db, companyId);
  const { currency, startDate, termMonths } = input;
  // Rates arrive as fractions and the plan wants percentages, so 0.48 goes in as 48. Amounts
  // arrive in minor units and are converted as well.
  const plan = amortizationPlan({
    principal: fromMinor(input.amountMinor),
    annualRatePercent: D(input.annualRate).times(HUNDRED),
    intervalMonths: offerIntervalMonths(input.frequency),
    method: input.principalMethod,
    startDate,
    termMonths,
    upfrontFee: fromMinor(input.upfrontFeeMinor),
    interestTaxPercent: D(input.taxRate).times(HUNDRED),
    sources: [inputSource('kredi-denemesi', 'Girilen kredi koşulları')],
  });
  const { rows, errors, ...summary } = plan;
  const { loans: closed } = closedRecords(ctx);
  const data = loadNakitData(ctx, localDateIso(ctx.nowDate), [companyId]);
  const interestOf = interestDue({ ...data, earlierTerms: data.earlierTerms() });
  const tried = { companyId, currency, startDate, amountMinor: BigInt(input.amountMinor) };
  // The match is skipped for a user without access to loans, because the note below would name the
  // product.
  const taken = closed ? undefined : takenUpAs(tried, data.products, data.asOf);
  // If the tried loan has since been taken up, its recorded instalments are dropped here. They
  // would otherwise count twice, once from the plan and once from the records.
  const owed = duePayments(data).filter(({ productId }) => productId !== taken?.id);
  const load = monthlyLoad(plan, closed ?? owed, currency, interestOf);
  if (taken)
    load.loadNotes.push(
      `${formatDateTR(taken.usedDate)} tarihinde kullanılan ${productLabel(taken, data.labeler)} bu denemenin kredisi sayıldı; taksitleri mevcut ödemelere ayrıca eklenmedi.`,
    );
  // Rows and errors were split off from the plan above because they need their own conversion;
  // only the remaining summary goes through figuresToDto.
  return {
    ...figuresToDto(summary),
    ...load,
    errors: errors.map(({ message }) => message),
    companyId,
    currency,
    startDate,
    rows: rows.map((row) => ({
      seqNo: row.seqNo,
      dueDate: row.dueDate,
      principal: moneyCell(row.principal),
      interest: moneyCell(row.interest),
      tax: moneyCell(row.tax),
      total: moneyCell(row.total),
      outstandingAfter: moneyCell(row.outstandingAfter),
    })),
    engineVersion: ENGINE_VERSION,
  };
}
