/*
 * Resolves the three monetary thresholds, and separately two tax rates, from the parameter
 * register as of a given date. `esikleriCoz` runs each threshold through `thresholdOf`, which
 * yields both a bare decimal for comparing and a figure with source, status and note for showing.
 * Those results are then judged together: one unusable threshold withholds the whole set, and one
 * from an earlier year makes all three provisional. The state it returns carries the warning text
 * and the references gathered by the one reader that the three lookups share.
 */
import { type Figure, type FigureStatus, figure, missing } from '../../money/figure.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';

export const ESIK_KODLARI = {
  tekil: 'TEBLIG49_ESIK_KALEM',
  toplam: 'TEBLIG49_ESIK_TOPLAM',
  oto32: 'TEBLIG49_ESIK_32_INDIRIM',
} as const;
export const ESIK_ADLARI = {
  tekil: 'Tekil eşik',
  toplam: 'Toplam eşik',
  oto32: 'KVK 32/6-7-8 vergi indirimi eşiği',
} as const;
export const TEBLIG49_PARAMETRE_KODLARI = {
  kvOrani: 'KV_ORANI',
  kvOraniFinans: 'KV_ORANI_FINANS',
  ceza: 'VUK_MUK355_TASDIK_RAPORU_CEZASI',
} as const;

export const approvalNote = ({ status }: ParameterVersion) =>
  status === 'ONAYLI' ? undefined : 'Doğrulanmalı: parametre henüz onaylanmadı.';

/** A value that nobody has approved is none to rely on. */
export const approvalStatus = ({ status }: ParameterVersion): FigureStatus =>
  status === 'ONAYLI' ? 'kesin' : 'tahmini';

/**
 * Zero and negative values count as no value at all, just like an absent version, so a zero in the
 * register can't act as a threshold or a rate.
 */
function positiveOf(version: ParameterVersion | null) {
  const value = parameterDecimal(version);
  return value?.greaterThan(0) ? value : null;
}

/**
 * Callers get `version` even when `value` is null: a version holding 0 still counts for the
 * approval check, while its amount is reported as missing.
 */
function thresholdOf(reader: ParameterReader, key: keyof typeof ESIK_KODLARI, asOf: string) {
  const code = ESIK_KODLARI[key];
  const version = reader.version(code, asOf);
  const value = positiveOf(version);
  const amount =
    version && value
      ? figure(
          value,
          [parameterSource(version, `${code} = ${version.value} (${version.validFrom} sürümü)`)],
          { unit: 'para', note: approvalNote(version), status: approvalStatus(version) },
        )
      : missing(
          `${ESIK_ADLARI[key]} (${code}) ${asOf} tarihinde Parametreler defterinde yok.`,
          [],
          [code],
          'para',
        );
  return { code, version, value, amount };
}

/** A threshold is never made up, nor raised by the program. */
export function esikleriCoz(parameters: ParameterSet, asOf: string, yil: number) {
  const reader = new ParameterReader(parameters);
  const tekil = thresholdOf(reader, 'tekil', asOf);
  const toplam = thresholdOf(reader, 'toplam', asOf);
  const oto32 = thresholdOf(reader, 'oto32', asOf);
  const all = [tekil, toplam, oto32];
  const versions = all.flatMap(({ version }) => version ?? []);
  // Decimals are objects and so truthy; the chain stops only at a null. The result is therefore
  // either all three thresholds or null, never a partial set.
  const esikler = tekil.value &&
    toplam.value &&
    oto32.value && { tekil: tekil.value, toplam: toplam.value, oto32: oto32.value };
  const eksikKodlar = all.filter(({ value }) => !value).map(({ code }) => code);
  // The oldest version decides: with start years 2025, 2025 and 2024, `usedYear` is 2024. Without
  // versions the minimum is Infinity, which does no harm because `esikler` is then null.
  const usedYear = Math.min(...versions.map(({ validFrom }) => Number(validFrom.slice(0, 4))));
  // A fiscal year may be named for the calendar year in which it ends; its values are those of the one it begins in.
  const guncelDegil = esikler !== null && usedYear < Number(asOf.slice(0, 4));
  const provisional = guncelDegil
    ? `${yil} dönemi eşikleri henüz tanımlanmadı; en son tanımlı (${usedYear}) eşikler kullanıldı. Tebliğ md. 4/4 ve 8/4 gereği eşikler her yıl yeniden değerleme oranının yarısı oranında artırılır; yeni eşikler ilan edilince Parametreler ekranından yeni sürüm olarak ekleyin. Bu sonuç GEÇİCİDİR.`
    : null;
  // The threshold of an earlier year is lower than that of the year will be.
  const current = (amount: Figure): Figure =>
    provisional && amount.value ? { ...amount, status: 'tahmini', note: provisional } : amount;
  return {
    esikler,
    eksikKodlar,
    guncelDegil,
    figures: { tekil: current(tekil.amount), toplam: current(toplam.amount), oto32: current(oto32.amount) },
    refs: reader.refs(),
    dogrulanmali: versions.some(({ status }) => status !== 'ONAYLI'),
    uyari: esikler
      ? provisional
      : `${yil} dönemi için 49 No'lu Tebliğ eşik parametresi tanımlı değil (${eksikKodlar.join(', ')}); değerlendirme yapılamadı. Mevzuat > Hesaplayıcılar > Parametreler ekranından ilgili dönemin eşiklerini dayanağıyla girin.`,
  };
}
export type ThresholdState = ReturnType<typeof esikleriCoz>;

/** In percentage points. */
export function oranlar32Coz(parameters: ParameterSet, asOf: string) {
  // The register holds fractions, so 0.25 becomes 25. A missing or non-positive rate stays null
  // instead of turning into 0 points.
  const points = (code: string) => positiveOf(resolveParameter(parameters, code, asOf))?.times(100) ?? null;
  return {
    genel: points(TEBLIG49_PARAMETRE_KODLARI.kvOrani),
    finans: points(TEBLIG49_PARAMETRE_KODLARI.kvOraniFinans),
  };
}
