/*
 * Finds the yearly interest rate for an adat calculation, together with its source and the notes
 * that the reader needs. A typed percentage wins, and then no parameter is read; otherwise the
 * version in force on the period's last day is turned into a fraction. A missing or unreadable
 * value gives a null rate and a note, not an exception. The rate of a year within which it changed
 * is still returned, but no longer as confirmed.
 */
import type { AdatOptions, AdatRate } from '#shared/belge/muavin/adat.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { TCMB_AVANS_FAIZ_KODU } from '#shared/parametre/codes.ts';
import { sameValue } from '#shared/parametre/versions.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import { formatNumber, readDecimal } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import {
  findLegalParameter,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';

export const ADAT_RATE_PARAMETER_CODE = TCMB_AVANS_FAIZ_KODU;
/**
 * As a fraction, 10 is a yearly rate of 1000%; whatever lies above it is refused.
 */
const HIGHEST_FRACTION = 10;

/** The typed percentage, else the legal rate at the year's end. */
export function resolveAdatRate(
  db: Db,
  { year, days }: Pick<AdatOptions, 'year' | 'days'>,
  typedPercent: number | null,
): { rate: AdatRate | null; notes: string[] } {
  if (typedPercent !== null) {
    const percent = D(typedPercent);
    return {
      rate: {
        fraction: decimalText(percent.dividedBy(100)),
        sourceLabel: `Kullanıcı girdisi: %${formatNumber(percent, Math.min(3, percent.decimalPlaces()))}`,
        sourceId: 'girdi',
        kind: 'girdi',
        confirmed: false,
      },
      notes: [
        'Emsal faiz, yasal parametre defteri yerine elle girilen orana göre hesaplandı; sonuç tahminidir.',
      ],
    };
  }
  const code = ADAT_RATE_PARAMETER_CODE;
  const version = findLegalParameter(db, code, days.endDate);
  if (!version)
    return {
      rate: null,
      notes: [
        `${code} parametresi tanımlı olmadığı için emsal faiz hesaplanmadı. Parametreler defterine ${year} yılı için emsal faiz oranını girin veya bilgi amaçlı bir oran yazın.`,
      ],
    };
  // A unit with a percent sign or the word for it makes 48,25 into 0.4825; under another unit the
  // number is taken as a fraction already.
  const fraction = readDecimal(version.value.trim().replace(',', '.'))?.dividedBy(
    /%|yuzde/.test(normalizeForSearch(version.unit)) ? 100 : 1,
  );
  // Zero passes, since a decimal object is truthy even for 0, and so does the upper bound itself.
  if (!fraction || fraction.lt(0) || fraction.gt(HIGHEST_FRACTION))
    return {
      rate: null,
      notes: [`${code} parametresinin değeri sayı olarak okunamadığı için emsal faiz hesaplanmadı.`],
    };
  const confirmed = version.status === 'onayli';
  const lastDay = `${Number(days.endDate.slice(8))} ${MONTH_NAMES[Number(days.endDate.slice(5, 7)) - 1]}`;
  const changed = changedWithin(db, days, version.value);
  return {
    rate: {
      fraction: decimalText(fraction),
      sourceLabel: `${version.name} (${code}, ${confirmed ? 'onaylı' : 'doğrulanmalı'}) · ${version.basis}`,
      sourceId: version.id,
      kind: 'parametre',
      confirmed: confirmed && !changed,
    },
    notes: [
      ...(confirmed ? [] : [`${code} parametresi henüz onaylanmamış; emsal faiz tahmini sayılır.`]),
      ...(changed
        ? [
            `TCMB avans faiz oranı ${year} yılı içinde değişti, ama bütün yıla ${lastDay} oranı uygulandı; emsal faiz tahminidir. Ortaklar Cari Adatı hesabı her günü kendi oranıyla hesaplar.`,
          ]
        : []),
    ],
  };
}

/** Whether another rate than that of the year's end was in force on some day of the year. */
function changedWithin(db: Db, { startDate: first, endDate: last }: Days, atYearEnd: string): boolean {
  const starts = listLegalParameterVersions(db, { code: ADAT_RATE_PARAMETER_CODE }).map(
    ({ validFrom }) => validFrom,
  );
  // The rate changes only where a version starts, so the year's first day and the starts within
  // the year stand for all its days. With versions from 1 March and 1 August three days are looked
  // up. A day without a version counts as no change.
  return [first, ...starts.filter((day) => day > first && day <= last)].some((day) => {
    const version = findLegalParameter(db, ADAT_RATE_PARAMETER_CODE, day);
    return version && !sameValue(version.value, atYearEnd);
  });
}
