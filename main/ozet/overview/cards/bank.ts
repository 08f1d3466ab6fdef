/*
 * Makes the bank limit card and the covenant card. Limits are loaded for the day, split by
 * currency and totalled by bank, so amounts in different currencies aren't added together.
 * Covenants are measured on the run that the caller names for each company, then counted by result
 * and listed with the gravest first. limitUsageOf and measuredCovenants are exported and take
 * plain arguments in place of the view, so they can be used without the cards. Each card reads
 * nothing from the database when its module is closed.
 */
import { COVENANT_OPERATOR_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { type FindeksBank, findeksAge, findeksBalances, overrunsOf } from '#shared/banka/limit/findeks.ts';
import { LIMIT_USAGE_BREACH_RATIO, LIMIT_USAGE_WARN_RATIO } from '#shared/banka/limit/thresholds.ts';
import { orderedCurrencies } from '#shared/money/currency-order.ts';
import { missing } from '#shared/money/figure.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import {
  countFigure,
  filled,
  locked,
  lockedFigure,
  step,
  waiting,
} from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { capitalized } from '#shared/text/folding.ts';
import { formatRatioValue } from '#shared/text/ratio-value.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { measureCovenants } from '../../../banka/covenants/measure.ts';
import { limitOwner, loadLabeler, loadOpenLimits } from '../../../banka/risk/risk-data.ts';
import type { Db } from '../../../db/connection.ts';
import type { AnalysisRunRow } from '../../../db/stores/analiz/analysis-runs.ts';
import { debtReaderOf } from '../../../oran/advanced/debt-service.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { ITEM_LIMIT, type LatestRuns, type OverviewView } from './view.ts';

const LIMITS_PATH = '/banka/limit-ve-findeks';
const COVENANTS_PATH = '/banka/kovenantlar';

/** The limits of each currency by bank; without a company those of the group. */
export function limitUsageOf(
  db: Db,
  companyIds: readonly string[] | undefined,
  companyId: string | null,
  day: string,
) {
  const records = loadOpenLimits(db, companyIds, day);
  const labeler = loadLabeler(db);
  // The currencies come from the records themselves. Without any record the balances are empty,
  // and limitsCard takes that as its waiting state.
  const currencies = orderedCurrencies(records.map(({ currency }) => currency));
  const owner = limitOwner(db, companyId);
  return {
    records,
    labeler,
    balances: currencies.map((currency) => findeksBalances(records, owner, currency, labeler)),
  };
}

/**
 * Thresholds and link are the same in the locked, waiting and filled card, so the screen can rely
 * on them in each state.
 */
export function limitsCard({ ctx, scope, companyId, asOf, closed }: OverviewView): OverviewSummary['limits'] {
  const fixed = {
    thresholds: {
      warn: LIMIT_USAGE_WARN_RATIO.value,
      breach: LIMIT_USAGE_BREACH_RATIO.value,
      basis: LIMIT_USAGE_WARN_RATIO.basis,
    },
    link: { path: LIMITS_PATH },
  };
  if (closed.banka) return { ...locked(closed.banka), ...fixed, currencies: [] };
  const { records, labeler, balances } = limitUsageOf(ctx.db, scope, companyId, asOf);
  // A bank whose usage can't be told ranks below one at zero: usages of 0.9, none and 0 are shown
  // as 0.9, 0, none.
  const usageRank = ({ usage }: FindeksBank) => usage.value?.toNumber() ?? -1;
  return {
    ...(balances.length
      ? filled()
      : waiting(
          'Limit ve Findeks kaydı girilmediği için limit kullanımı hesaplanmadı.',
          step(
            'Limit kaydı girin',
            'Banka > Limit ve Findeks ekranında bankanın limit ve risk tutarlarını girin.',
            LIMITS_PATH,
          ),
        )),
    ...fixed,
    currencies: balances.map(({ banks, ...total }) => {
      // The currency stays in total because only banks is taken out of it. It also selects the
      // ages and goes into each bank's link.
      const { currency } = total;
      // Covers all banks of this currency at once; each bank below is stale if one of its own
      // entries in this list is stale.
      const ages = findeksAge(records, asOf, { currency });
      return {
        ...cappedFigures(total),
        banks: banks
          .toSorted((a, b) => usageRank(b) - usageRank(a))
          .map(({ bankId, limit, risk, available, usage, band, conflicts, lapsedOn, ...bank }) => ({
            ...cappedFigures({ bankId, limit, risk, available, usage, band, conflicts }),
            fullLimits: [
              ...bank.fullLimits,
              ...overrunsOf({ ...bank, available }, currency).map(capitalized),
            ],
            lapsedOn,
            drawnSince: bank.drawnSince.size > 0,
            name: labeler.bank(bankId),
            stale: ages.some((age) => age.bankId === bankId && age.stale),
            link: { path: LIMITS_PATH, search: { banka: bankId, para: currency } },
          })),
      };
    }),
  };
}

/**
 * Stands for the value when a covenant has no measurement, so the row still appears and says which
 * input it waits for.
 */
const NOT_MEASURED = missing(
  'Şirketin tamamlanmış analizi olmadığı için ölçülmedi.',
  [],
  ['Analiz çalıştırması'],
);

/** The active covenants of the companies, each measured on the run that is given for its company. */
export const measuredCovenants = (
  ctx: HandlerContext,
  companyIds: readonly string[],
  runOf: (companyId: string) => AnalysisRunRow | undefined,
) =>
  measureCovenants(debtReaderOf(ctx), companyIds, runOf).map(({ covenant, bankName, measurement }) => {
    // A metric code that the ratio library doesn't know still gives a readable rule: the code
    // stands in for the name and 'kat' for the unit.
    const { id: covenantId, name, metricCode, operator, threshold } = covenant;
    const def = findRatioDefinition(metricCode);
    return {
      covenantId,
      name,
      bankName,
      rule: `${def?.name ?? metricCode} ${COVENANT_OPERATOR_LABELS[operator]} ${formatRatioValue(def?.unit ?? 'kat', threshold)}`,
      value: measurement?.figure ?? NOT_MEASURED,
      result: measurement?.result ?? ('olculmedi' as const),
    };
  });

/**
 * Decides the order of the list. 'olculmedi' is what measuredCovenants sets when there is no
 * measurement at all, while 'olculemedi' comes as the result of a measurement. A result missing
 * from this list would drop out of the items.
 */
const GRAVEST_FIRST = ['ihlal', 'sinirda', 'olculemedi', 'olculmedi', 'uygun'] as const;

export function covenantsCard(
  { ctx, companies, closed }: OverviewView,
  runs: LatestRuns,
): OverviewSummary['covenants'] {
  // A covenant needs both modules, as it is a bank record measured on an analysis. If both are
  // closed, the reason of analiz is shown.
  const reason = closed.analiz ?? closed.banka;
  // With a reason nothing is measured, so the counts below come out as zero and the items as empty
  // without a case of their own.
  const measured = reason
    ? []
    : measuredCovenants(
        ctx,
        companies.map(({ id }) => id),
        (companyId) => runs.get(companyId)?.run,
      );
  // Keeps the order of measureCovenants within one result.
  const having = (wanted: (typeof GRAVEST_FIRST)[number]) =>
    measured.filter(({ result }) => result === wanted);
  // For a closed module this gives the waiting state, since measured is empty; the return below
  // therefore tests the reason first.
  const open = measured.length
    ? filled()
    : waiting(
        'Etkin kovenant kaydı yok.',
        step(
          'Kovenant girin',
          'Banka > Kovenantlar ekranında kredi sözleşmelerindeki oran koşullarını girin.',
          COVENANTS_PATH,
        ),
      );
  // The total and the counts cover all measured covenants, the items only the first ITEM_LIMIT. Of
  // 1 'uygun', 3 'sinirda' and 2 'ihlal', the 2 breaches lead, the 3 follow and the 'uygun' one is
  // the first to be cut.
  return {
    ...(reason ? locked(reason) : open),
    total: reason ? lockedFigure(reason) : countFigure(measured.length),
    counts: {
      uygun: having('uygun').length,
      sinirda: having('sinirda').length,
      ihlal: having('ihlal').length,
      olculemedi: having('olculemedi').length,
      olculmedi: having('olculmedi').length,
    },
    items: cappedFigures(GRAVEST_FIRST.flatMap(having).slice(0, ITEM_LIMIT)),
    link: { path: COVENANTS_PATH },
  };
}
