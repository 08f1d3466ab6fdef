/*
 * Keeps the loan offers of banks and compares them by their repayment plans. Saving an offer works
 * out its plan and stores the totals with it, so terms that give no plan are refused at the field
 * concerned. The comparison doesn't use those stored totals: it runs the engine anew on the stored
 * terms from a chosen start day, leaves out offers of closed banks, and joins the results to the
 * stored rows by id. The plan summary is exported because offers taken over from the calculator
 * need it as well.
 */
import { PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { toEngineOffer } from '#shared/banka/kredi/records.ts';
import { type AmortizationRow, PLAN_FIGURES, type TermError } from '#shared/banka/plan/amortization.ts';
import { compareOffers, offerPlan } from '#shared/banka/plan/offers.ts';
import { type OfferComparison, offerContracts, offersCompare } from '#shared/contracts/banka/offers.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldErrors } from '#shared/errors/field-issues.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToCappedDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { NewRecord } from '../../db/history/save.ts';
import { offers } from '../../db/schema/index.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listOffers } from '../../db/stores/banka/offers.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { loadLabeler } from '../risk/risk-data.ts';
import { assertBank } from './references.ts';
import { listFilter, recordWriter } from './writer.ts';

export function registerOfferService(router: Router): void {
  router.handle(offerContracts.list, (input, ctx) =>
    listOffers(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
  );
  router.handle(offerContracts.create, offerWriter.create);
  router.handle(offerContracts.update, offerWriter.update);
  router.handle(offerContracts.setStatus, offerWriter.setStatus);
  router.handle(offersCompare, compareStoredOffers, { aside: true });
}

/**
 * Translates the engine's term names into the form's field names. The Record type covers each
 * term, so one added to the engine fails to compile until it gets a field here.
 */
const FIELD_OF_TERM: Readonly<Record<TermError['term'], string>> = {
  principal: 'amountMinor',
  upfrontFee: 'upfrontFeeMinor',
  annualRatePercent: 'nominalRate',
  interestTaxPercent: 'taxRate',
  termMonths: 'termMonths',
  intervalMonths: 'frequency',
  // No offer has a day of its own, so only its term can lead beyond the calendar.
  startDate: 'termMonths',
};

/** The totals of an offer's plan from today on; an offer without a plan isn't saved. */
export function planSummary(
  ctx: Pick<HandlerContext, 'nowDate'>,
  values: NewRecord<typeof offers>,
  /** Where an offer without a form of its own is refused. */
  field?: string,
): string {
  // A new record may leave these two out, while the engine's offer gets them as definite values.
  const { upfrontFeeMinor = 0, taxRate = '0' } = values;
  const startDate = localDateIso(ctx.nowDate);
  const offer = toEngineOffer({
    ...values,
    upfrontFeeMinor,
    taxRate,
    id: 'yeni',
    version: 1,
    collateralRequirement: null,
  });
  const { plan } = offerPlan(offer, startDate);
  // All errors are thrown together, each at its own field, or all at the one path the caller gave.
  if (plan.errors.length)
    throw fieldErrors(
      plan.errors.map(({ term, message }) => ({ path: field ?? FIELD_OF_TERM[term], message })),
    );
  // Figures become text with two decimals, and a figure without a value stays null. For 1,000,000
  // over one yearly period at 0.6 with 0.2 tax on the interest, interest is '600000.00' and total
  // '1720000.00'.
  const totals = PLAN_FIGURES.map((name) => [name, plan[name].value?.toFixed(2) ?? null]);
  // The start day is stored along with the totals because they hold for a plan that begins on that
  // day.
  return canonicalJson({ startDate, ...Object.fromEntries(totals), estimated: true });
}

const offerWriter = recordWriter({
  table: offers,
  subject: 'Teklif',
  open: ['aktif'],
  locked: ({ status }) => status !== 'aktif' && 'Arşivdeki teklif düzenlenemez. Önce yeniden etkinleştirin.',
  check(ctx, values, stored) {
    assertBank(ctx, values, stored);
    // Worked out again on each save, so the stored totals follow the terms as they are edited.
    return { planJson: planSummary(ctx, values) };
  },
});

/**
 * Decimals are sent as text with a fixed two places, which keeps them from being rounded as
 * floating-point numbers on the way.
 */
const rowDto = ({ seqNo, dueDate, principal, interest, tax, total, outstandingAfter }: AmortizationRow) => ({
  seqNo,
  dueDate,
  principal: principal.toFixed(2),
  interest: interest.toFixed(2),
  tax: tax.toFixed(2),
  total: total.toFixed(2),
  outstandingAfter: outstandingAfter.toFixed(2),
});

export function compareStoredOffers(
  input: InputOf<typeof offersCompare>,
  ctx: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
): OfferComparison {
  // Offers are all planned from the same day, today unless the request names one, so their costs
  // can be set side by side.
  const { startDate = localDateIso(ctx.nowDate) } = input;
  const all = listOffers(ctx.db, listFilter(ctx, input, PLAIN_STATUSES));
  // Reads each bank's present status, so closing a bank takes its offers out of the comparison
  // without touching the offers themselves.
  const openBanks = new Set(listBanks(ctx.db).flatMap(({ id, status }) => (status === 'aktif' ? id : [])));
  const rows = all.filter(({ bankId }) => openBanks.has(bankId));
  // A set, so a closed bank with three offers is named in one warning.
  const closedBanks = new Set(all.flatMap(({ bankId }) => (openBanks.has(bankId) ? [] : bankId)));
  const stored = new Map(rows.map((row) => [row.id, row]));
  const labeler = loadLabeler(ctx.db);
  const { groups, warnings } = compareOffers(rows.map(toEngineOffer), startDate, labeler);
  return {
    startDate,
    warnings: [
      ...warnings,
      ...[...closedBanks].map(
        (bankId) => `${labeler.bank(bankId)} kapalı olduğu için teklifleri karşılaştırılmadı.`,
      ),
    ],
    groups: groups.map(({ amount, offers: plans, ...group }) => ({
      ...group,
      companyName: labeler.company(group.companyId),
      amountMinor: decimalToMinor(amount),
      offers: plans.flatMap(
        ({ offer: { id, bankId }, costRatio, yearlyCost, plan: { rows: payments, ...totals } }) => {
          // The engine returns its own offer, and the stored row is looked up by id; a plan
          // without one is left out at the end. Payment rows are pulled out of the plan first
          // because they need rowDto, while the remaining figures are capped together.
          const offer = stored.get(id);
          const plan = {
            ...figuresToCappedDto(totals),
            errors: totals.errors.map(({ message }) => message),
            rows: payments.map(rowDto),
          };
          return offer
            ? [
                {
                  offer,
                  bankName: labeler.bank(bankId),
                  costRatio: toFigureDto(costRatio),
                  yearlyCost: toFigureDto(yearlyCost),
                  plan,
                },
              ]
            : [];
        },
      ),
    })),
  };
}
