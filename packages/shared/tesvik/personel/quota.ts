// The most support staff that a centre or a technopark firm may count, and the full-time equivalent of project time.
import { D, Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { ARGE_CODES } from './parameters.ts';
import { ARGE_MINUTES_PER_HOUR, ARGE_PATHWAY_BASIS, type ArgePathway } from './records.ts';

/**
 * Within the quota, above it, or not calculable because a parameter is missing.
 */
export const QUOTA_STATUSES = ['uygun', 'asildi', 'eksik'] as const;

interface Staff {
  argeDesignCount: number;
  supportCount: number;
}

/**
 * In a result of status 'eksik' the figures are missing and excess is null, so a caller must not
 * read null as "no excess".
 */
export interface QuotaResult extends Staff {
  pathway: ArgePathway;
  status: (typeof QUOTA_STATUSES)[number];
  ratio: Figure;
  allowed: Figure;
  excess: number | null;
  smallFirm: boolean | null;
  notes: string[];
}

const BY_HEADS =
  'Kota, kişi sayısı üzerinden kontrol edilir; tam zaman eşdeğer yöntemi kaynakta doğrulanamadığı için kota hesabına katılmaz.';
const NO_5746_QUOTA =
  "5746 sayılı Kanun md. 4/2'ye göre destek personelinin tam zaman eşdeğeri sayısı, tam zamanlı Ar-Ge veya tasarım personelinin yüzde onunu geçemez. Oran bu dönem için Parametreler defterinde olmadığından kota hesaplanmadı; 4691 kotası bu yola taşınmaz.";

/**
 * Carries the codes along with the ratio so that the result can cite each parameter that took part
 * in choosing it.
 */
interface QuotaRule {
  ratio: Decimal;
  codes: readonly string[];
  smallFirm: boolean | null;
  notes: string[];
}

/** By its headcount, or a sentence that says why there is no quota. */
function quotaRule(
  reader: ParameterReader,
  date: string,
  pathway: ArgePathway,
  headcount: number | null,
): QuotaRule | string {
  const codes = ARGE_CODES[pathway];
  const base = reader.decimal(codes.supportQuota, date);
  // The check also narrows the type: past this point the codes include those for small firms. A
  // pathway without them has one ratio, whatever the headcount.
  if (!('smallFirmHeadcount' in codes))
    return base ? { ratio: base, codes: [codes.supportQuota], smallFirm: null, notes: [] } : NO_5746_QUOTA;
  const small = reader.decimal(codes.supportQuotaSmallFirm, date);
  const threshold = reader.decimal(codes.smallFirmHeadcount, date);
  // All three values are required, even when the headcount is unknown, since the note below quotes
  // the threshold.
  if (!base || !small || !threshold)
    return `${ARGE_PATHWAY_BASIS[pathway]} kotası için parametre Parametreler defterinde bu dönem için yok; kota hesaplanamadı.`;
  // The limit itself still counts as small: with a threshold of 15, 15 people give true and 16
  // give false. An unknown headcount stays null, which leads to the base ratio and a note that
  // says so.
  const smallFirm = headcount === null ? null : threshold.gte(headcount);
  return {
    ratio: smallFirm ? small : base,
    codes: [codes.supportQuota, codes.supportQuotaSmallFirm, codes.smallFirmHeadcount],
    smallFirm,
    notes:
      smallFirm === null
        ? [
            `Firmanın toplam personel sayısı girilmediği için temel oran uygulandı; toplam personel sayısı ${threshold.toString()} ve altındaysa daha yüksek oran uygulanır.`,
          ]
        : [],
  };
}

export function evaluateQuota(
  reader: ParameterReader,
  period: string,
  pathway: ArgePathway,
  { argeDesignCount, supportCount }: Staff,
  totalPersonnelCount: number | null,
): QuotaResult {
  // Parameters are read as of the month's first day, so a change during the month takes effect in
  // the next one.
  const date = `${period}-01`;
  const counted = { pathway, argeDesignCount, supportCount };
  const rule = quotaRule(reader, date, pathway, totalPersonnelCount);
  // A string is the reason why there is no rule. It becomes the note of both missing figures, and
  // the counts are returned unchanged.
  if (typeof rule === 'string') {
    const code = ARGE_CODES[pathway].supportQuota;
    const lacking = (unit: 'oran' | 'adet') => missing(rule, [reader.source(code, date)], [code], unit);
    return {
      ...counted,
      status: 'eksik',
      ratio: lacking('oran'),
      allowed: lacking('adet'),
      excess: null,
      smallFirm: null,
      notes: [BY_HEADS, rule],
    };
  }
  const { ratio, codes, smallFirm, notes } = rule;
  const sources = codes.map((code) => reader.source(code, date));
  // Rounded down, so a fraction never allows another person: 25 × 10 % = 2,5 allows 2.
  const allowed = ratio.times(argeDesignCount).floor();
  // Held at zero when there is room left. With 3 support staff and 2 allowed, the excess is 1.
  const excess = Decimal.max(ZERO, D(supportCount).minus(allowed)).toNumber();
  // An excess of zero is falsy, which makes a count exactly at the limit 'uygun'.
  return {
    ...counted,
    status: excess ? 'asildi' : 'uygun',
    ratio: figure(ratio, sources, { unit: 'oran' }),
    allowed: figure(allowed, sources, {
      unit: 'adet',
      note: 'Ar-Ge ve tasarım personeli sayısı × oran, aşağı yuvarlanır.',
    }),
    excess,
    smallFirm,
    notes: [
      BY_HEADS,
      ...notes,
      ...(excess
        ? [
            `Destek personeli sayısı (${supportCount}) izin verilen en çok sayıyı (${allowed.toString()}) ${excess} kişi aşıyor. Kanun, kotayı aşan durumda hangi destek personelinin teşvikten yararlanacağını yazmaz; seçim şirkete aittir ve kayıtta kapsam dışı bırakılacak personel işaretlenmelidir.`,
          ]
        : []),
    ],
  };
}

const MONTHS = 12;

/** A person's project time as a share of a full month's work. */
export function computeFullTimeEquivalent(
  reader: ParameterReader,
  period: string,
  projectMinutes: Decimal,
): Figure {
  const date = `${period}-01`;
  const code = ARGE_CODES.fullTimeEquivalentYearlyHours;
  const yearlyHours = reader.decimal(code, date);
  // One test catches both an absent value and a zero, which would otherwise end up as the divisor
  // below.
  if (!yearlyHours?.gt(0))
    return missing(
      'Doğrulanamadı: tam zaman eşdeğer yöntemi (yıllık tam zaman çalışma süresi) kaynakta doğrulanmadığı için Parametreler defterinde yok; tam zaman eşdeğer hesaplanmadı.',
      [src('parametre', code, 'Tam zaman eşdeğer yıllık saat (defterde yok)')],
      [code],
      'oran',
    );
  // The yearly hours become minutes for one month. If they were 1.920, a month would be 1.920 × 60
  // / 12 = 9.600 minutes, and 4.800 project minutes would give 0,5. Nothing caps the result, so
  // longer time gives more than 1. It is always marked as an estimate.
  return estimated(
    projectMinutes.div(yearlyHours.times(ARGE_MINUTES_PER_HOUR).div(MONTHS)),
    [reader.source(code, date)],
    'Aylık proje süresinin, yıllık tam zaman çalışma süresinin on ikide birine oranıdır.',
    'oran',
  );
}
