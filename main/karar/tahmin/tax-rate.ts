/*
 * Chooses the corporate tax rate for a forecast and explains the choice in a note. The company's
 * activity decides the parameter code and its type decides whether it is exempt. The rate then
 * comes from the legal parameter ledger or, failing that, from the built-in defaults. Without a
 * usable rate the answer still has its code and note, with a null rate.
 */
import type { KvInformation } from '#shared/karar/tahmin/result.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { isFarm, isManufacturer } from '#shared/sirket/companies/nace.ts';
import { formatPercent } from '#shared/text/display.ts';
import { KV_KODLARI, ownRateCode } from '#shared/vergi/parameter-codes.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/**
 * The keys onayli and dogrulanmali equal the status values, which lets the result look up its note
 * by status.
 */
const NOTES = {
  yok: 'KV oranı parametre defterinde tanımlı olmadığı için vergi hesaplanmadı; net kâr vergi öncesidir.',
  varsayilan:
    'Yasal parametre defterinde KV oranı kaydı bulunamadığı için motorun varsayılan, doğrulanmalı değeri kullanıldı. Parametreler ekranında doğrulayıp onaylayın.',
  onayli: 'Yasal parametre defterindeki onaylı KV oranı kullanıldı.',
  dogrulanmali: 'Yasal parametre defterindeki KV oranı kullanıldı; kayıt henüz onaylanmamış (doğrulanmalı).',
};

const withoutRate = (code: string, note: string): KvInformation => ({
  code,
  rate: null,
  source: 'yok',
  status: 'yok',
  basis: null,
  validFrom: null,
  note,
});

/** The corporate tax rate of the year after `baseYear`, or today's if that has begun: the ledger's, else the built-in one. */
export function resolveKv(
  db: Db,
  company: CompanyRow,
  today: string,
  baseYear: number | null,
): KvInformation {
  const { naceCode } = company;
  const firstYear = baseYear ? lawDayOf(baseYear + 1) : today;
  // Takes the later of two ISO dates, which sort correctly as text. For base year 2025 this is the
  // law day of 2026 until that day has passed, and today from then on.
  const date = firstYear > today ? firstYear : today;
  // Some activities have a code of their own: a leasing company with NACE 64.91.01 gets 0.3 where
  // the general rate is 0.25.
  const code = ownRateCode(naceCode) ?? KV_KODLARI.genelOran;
  const exempt = corporateTaxExemption(taxedTypeOn(company, today));
  if (exempt) return withoutRate(code, `${exempt} Tahminde vergi hesaplanmadı; net kâr vergi öncesidir.`);
  const ledger = legalParameterSet(db);
  const own = ledger.source === 'tablo' ? resolveParameter(ledger.set, code, date) : null;
  // The default also steps in when the ledger has a table but no version for this code and date.
  const version = own ?? resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, date);
  const rate = parameterDecimal(version);
  if (!version || !rate) return withoutRate(code, NOTES.yok);
  // A built-in rate has no ledger record, so it is reported as still to be verified.
  const status = own?.status === 'ONAYLI' ? 'onayli' : 'dogrulanmali';
  // Affects the note only. The returned rate stays the company's usual one, even if production
  // income is taxed lower.
  const ofProduction =
    isManufacturer(naceCode) || isFarm(naceCode)
      ? parameterDecimal(resolveParameter(ledger.set, KV_KODLARI.uretimOrani, date))
      : null;
  const lower = ofProduction
    ? ` ${isFarm(naceCode) ? 'Zirai' : 'Sanayi sicil belgeli'} üretimin kazancı ${formatPercent(ofProduction)} vergilenir (KVK md. 32/8); o kazançta vergi, tahminden düşüktür.`
    : '';
  return {
    code,
    rate: rate.toFixed(6),
    source: own ? 'defter' : 'varsayilan',
    status,
    basis: version.basis,
    validFrom: version.validFrom,
    note: NOTES[own ? status : 'varsayilan'] + lower,
  };
}
