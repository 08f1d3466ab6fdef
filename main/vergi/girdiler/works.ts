// Works over several years: what they cost and earn is no result before they end (GVK md. 42).

import { PROGRESS_PAYMENTS, WORK_ACCOUNTS } from '#shared/analiz/long-term-work.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure } from '#shared/money/figure.ts';
import type { RunChoice } from '#shared/rapor/params.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isWithheldOfWorks, PREPAID_TAX_ACCOUNTS, PREPAID_TAX_OF_WORKS } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import {
  costsHeldOn,
  finishedWorkInSteps,
  linesUnder,
  type MizanSatiri,
  mizanSatirlariInSteps,
} from './analysis.ts';

const hasAny = (lines: readonly MizanSatiri[], accounts: readonly string[]): boolean =>
  accounts.some((account) => linesUnder(lines, account).some(({ net }) => !net.isZero()));

const runsWorks = (lines: readonly MizanSatiri[]): boolean => hasAny(lines, WORK_ACCOUNTS);

/** Who builds for himself has costs alone there, and his general costs are the year's. */
const worksForOthers = (lines: readonly MizanSatiri[]): boolean =>
  hasAny(lines, [...PROGRESS_PAYMENTS, PREPAID_TAX_OF_WORKS]);

const hasSales = (lines: readonly MizanSatiri[]): boolean =>
  linesUnder(lines, '60').some(({ net, alacak }) => !net.isZero() || !alacak.isZero());

const sumOn = (lines: readonly MizanSatiri[], side: 'net' | 'alacak'): Decimal =>
  topla(lines.map((line) => line[side]));

/** The general costs that lower the result whole; none where the works were given their share. */
function unsharedCosts(lines: readonly MizanSatiri[]): Decimal {
  const booked = costsHeldOn(lines, linesUnder(lines, '770'));
  const shown = costsHeldOn(lines, linesUnder(lines, '632'));
  const reflected = sumOn(linesUnder(lines, '771'), 'alacak');
  if (shown.lt(reflected)) return ZERO;
  return booked.gt(0) ? booked : shown;
}

/** General costs belong to all works alike, by what these cost and what the others earned (GVK md. 43). */
export function costsOfWorksBeside(lines: readonly MizanSatiri[]): string | null {
  const costs = worksForOthers(lines) && hasSales(lines) ? unsharedCosts(lines) : ZERO;
  return costs.gt(0)
    ? `Genel yönetim giderlerinin (${formatTRY(costs)}) süren yıllara yaygın işe düşen payı kârdan düşülmez; ayrılmadıysa işin harcamasıyla öteki işlerin hasılatına göre ayırıp ekleyin (GVK md. 43).`
    : null;
}

/** Who has only such works has lost nothing by their general costs, nor by what isn't reflected to them yet. */
export function withoutCostsOfWorks(lines: readonly MizanSatiri[], profit: Figure | null): Figure | null {
  const costs =
    worksForOthers(lines) && !hasSales(lines)
      ? unsharedCosts(lines).plus(sumOn(linesUnder(lines, '74'), 'net'))
      : ZERO;
  return profit?.value && costs.gt(0)
    ? estimated(
        profit.value.plus(costs),
        profit.sources,
        `Başka satış yok: giderler (${formatTRY(costs)}) süren yıllara yaygın işindir, zarar değildir (GVK md. 43).`,
        'para',
      )
    : profit;
}

/**
 * What works were withheld is taken off the tax of the year in which they end (GVK md. 121, KVK md. 34): the books still hold it
 * then, and no quarter has set it off.
 */
export function* withheldOfFinishedWorks(
  db: Db,
  asked: RunChoice & { companyId: string },
): Steps<string | null> {
  const accounts = [...PREPAID_TAX_ACCOUNTS, PREPAID_TAX_OF_WORKS, ...WORK_ACCOUNTS];
  const books = yield* mizanSatirlariInSteps(db, asked.companyId, accounts, asked);
  if (!books) return null;
  const { id, periodStart: startDate, periodEnd: endDate } = books.run;
  if (companyYears(db, asked.companyId).fiscalYearOf({ startDate, endDate }).endDate !== endDate) return null;
  const lines = books.satirlar;
  const goOn = runsWorks(lines);
  if (goOn && (yield* finishedWorkInSteps(db, id)).isZero()) return null;
  const ofYear = PREPAID_TAX_ACCOUNTS.flatMap((account) => linesUnder(lines, account));
  const moved = sumOn(
    ofYear.filter(({ ad }) => isWithheldOfWorks(ad)),
    'net',
  );
  // That of works which go on waits there.
  const waiting = sumOn(linesUnder(lines, PREPAID_TAX_OF_WORKS), 'net');
  const held = goOn && moved.gt(0) ? moved : moved.plus(waiting);
  return held.gt(0)
    ? `Yıllara yaygın işlerden kesilen ${formatTRY(held)} vergi burada önerilmiyor; bu yıl biten işten kesileni kesinti olarak ekleyin (GVK md. 121, KVK md. 34).`
    : null;
}
