/*
 * Runs one calculator request on the server, supplying the legal parameters and exchange rates
 * that the shared calculation can't fetch itself. rateWindows decides from the request which rates
 * are needed, fxRatesFor reads them, and computeHesap passes them on with the parameters and the
 * day. Errors in the input come back inside the result; requireComputed turns them into an
 * exception for callers that want to keep it.
 */
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { FX_HISTORY_DAYS, FX_MAX_HISTORY_DAYS } from '#shared/karar/hesap/constants.ts';
import type { HesapRequest } from '#shared/karar/hesap/inputs.ts';
import { toHesapSonuc } from '#shared/karar/hesap/output.ts';
import type { HesapSonuc } from '#shared/karar/hesap/result.ts';
import { runHesap } from '#shared/karar/hesap/run.ts';
import { hesapYevmiyesi } from '#shared/karar/kayitlar/calculators.ts';
import { type RateTableRow, toEngineFxRate } from '#shared/kur/rate-lookup.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { listFxRates } from '../../db/stores/kur/fx-rates.ts';
import { listUsableLegalParameters } from '../../db/stores/parametre/legal-parameters.ts';
import { legalParameterSet, toEngineRow } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

const MAX_WINDOW_ROWS = 5000;

/** With the ids of their rows, which a snapshot keeps. */
export function ledgerParameters({ db }: Pick<HandlerContext, 'db'>): ParameterSet {
  // Usable rows from the database win as a whole; the set from legalParameterSet is taken only if
  // there are none, and the two are never mixed.
  const rows = listUsableLegalParameters(db);
  return rows.length ? rows.map(toEngineRow) : legalParameterSet(db).set;
}

/** Which exchange rates a request reads. */
export function rateWindows(request: HesapRequest): { currency: string; to: string; days: number }[] {
  const reach = FX_HISTORY_DAYS.value;
  if (request.kind === 'kur') {
    // A negative count is read as positive and a huge one is capped, so the window stays bounded.
    // Adding the usual reach gives the oldest day of the history the same stretch before it as a
    // single date gets.
    const { from, to, date, historyDays } = request.input;
    // The tool refuses a number of days that is out of bounds, but only after the rates are read.
    const days = Math.trunc(Math.min(Math.abs(historyDays ?? reach), FX_MAX_HISTORY_DAYS.value)) + reach;
    // The lira needs no rate of its own: USD to TRY gives one window, USD to EUR two.
    return [from, to].filter((code) => code !== 'TRY').map((currency) => ({ currency, to: date, days }));
  }
  if (request.kind !== 'varlik_getiri') return [];
  // Buying and selling are looked up apart, each by its own date. A side adds a window only for a
  // foreign-currency asset in kayit mode with a date filled in.
  return (request.input.assets ?? []).flatMap(({ type, fxCurrency: currency, buy, sell }) =>
    [buy, sell].flatMap((side) =>
      type === 'doviz' && currency && side?.mode === 'kayit' && side.date
        ? { currency, to: side.date, days: reach }
        : [],
    ),
  );
}

export function fxRatesFor({ db }: Pick<HandlerContext, 'db'>, request: HesapRequest): RateTableRow[] {
  const rows = rateWindows(request).flatMap(({ currency, to, days }) =>
    listFxRates(db, { currency, from: addDays(to, -days), to, limit: MAX_WINDOW_ROWS }),
  );
  // Windows for the same currency can overlap, for instance when an asset is sold soon after it
  // was bought. Keying by id keeps each row once.
  return [...new Map(rows.map((row) => [row.id, row])).values()].map(toEngineFxRate);
}

export function computeHesap(
  ctx: HandlerContext,
  request: HesapRequest,
  { companyId, asOf }: { companyId?: string | null; asOf?: string | null } = {},
): HesapSonuc {
  // A calculation may stand without a company, and then there is nothing to check. With one,
  // access is asserted before the company is looked up.
  if (companyId) {
    ctx.assertCompanyAccess(companyId);
    requireCompany(ctx.db, companyId);
  }
  // A day given by the caller takes precedence over today.
  const out = runHesap(request, {
    asOf: asOf ?? localDateIso(ctx.nowDate),
    parameters: ledgerParameters(ctx),
    fxRates: fxRatesFor(ctx, request),
  });
  const journal = hesapYevmiyesi(request, out);
  return { ...toHesapSonuc(out), ...(journal.length > 0 && { journal }) };
}

/** A result that is to be kept. */
export function requireComputed(result: HesapSonuc): HesapSonuc {
  // All messages go into one exception, so the user sees every problem at once.
  if (result.errors.length) throw new ZvError('DOGRULAMA', result.errors.join(' '));
  return result;
}
