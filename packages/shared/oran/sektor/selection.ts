import { defined } from '../../money/defined.ts';
import { SECTOR_SCALE_LABELS, type SectorScale } from '../../sirket/companies/company-types.ts';
import { naceDivisionOf } from '../../sirket/companies/nace.ts';
import { naceSectionOf } from '../../sirket/companies/nace-rev2.ts';
import type { NaceLevel, SectorDataset } from './dataset.ts';

export const SECTOR_SET_MAX_AGE_YEARS = defined<number>(
  3,
  'Zevra kuralı: sektör bilançoları yılın bitiminden sonraki yıl yayımlanır; üç yıldan eski veri faiz ve fiyat düzeyini yansıtmadığı için bant vermez.',
  '2026-10-21',
);

const DATA_TAB = 'Mevzuat > Hesaplayıcılar > Parametreler ekranının Sektör verisi sekmesinden';

export const SECTOR_NO_DATA_MESSAGE = `Programa sektör veri seti yüklenmemiş; ${DATA_TAB} veri setini yükleyin. O zamana kadar oranlar genel bantla değerlendirilir.`;

const NO_NACE_MESSAGE =
  'Şirket kartında NACE kodu yok; Veri > Şirketler ekranında şirketin NACE Rev.2 kodunu seçin. Sektör kıyası ve sektör bandı NACE koduyla eşleşir.';

export interface SectorQuery {
  naceCode: string | null;
  periodYear: number;
  /** None asks for the set of all firms. */
  scale: SectorScale | null;
}

export interface SectorMatch {
  set: SectorDataset;
  level: NaceLevel;
  /** The set of all firms stands in for that of the company's size. */
  scaleFallback: boolean;
  /** The set is recent enough to give bands. */
  bandEligible: boolean;
  /** Why this set fits. */
  note: string;
}

export const SECTOR_GAPS = ['nace_yok', 'veri_yok', 'eslesme_yok'] as const;

export type SectorSetSelection =
  { kind: 'var'; match: SectorMatch } | { kind: (typeof SECTOR_GAPS)[number]; message: string };

/** The latest year whose sector figures fit a period: that in which it ends, whatever the period is called. */
export const sectorYearOf = (periodEndDate: string): number => Number(periodEndDate.slice(0, 4));

/** The latest set that doesn't lie after the period. */
export const bestYear = (sets: readonly SectorDataset[], periodYear: number): SectorDataset | null =>
  sets.filter(({ year }) => year <= periodYear).sort((a, b) => b.year - a.year)[0] ?? null;

/** The set of the company's division, else that of its section; in each that of its size before that of all firms. */
export function selectSectorSet(datasets: readonly SectorDataset[], query: SectorQuery): SectorSetSelection {
  const { naceCode, periodYear } = query;
  const division = naceCode && naceDivisionOf(naceCode);
  if (!division)
    return {
      kind: 'nace_yok',
      // Who enters the code should know at once that more is needed.
      message: datasets.length ? NO_NACE_MESSAGE : `${NO_NACE_MESSAGE} ${SECTOR_NO_DATA_MESSAGE}`,
    };
  if (!datasets.length) return { kind: 'veri_yok', message: SECTOR_NO_DATA_MESSAGE };

  const section = naceSectionOf(division);
  const latest = (code: string | null, scale: SectorScale) =>
    bestYear(
      datasets.filter((set) => set.naceCode === code && set.scale === scale),
      periodYear,
    );
  const scale = query.scale ?? 'tum';
  const setOf = (code: string | null) => latest(code, scale) ?? latest(code, 'tum');
  const set = setOf(division) ?? setOf(section);
  if (set) return { kind: 'var', match: matchOf(set, { ...query, scale }, division) };
  return {
    kind: 'eslesme_yok',
    message: `Şirketin NACE kodu (${naceCode}) için ${periodYear} veya önceki yıllara ait sektör seti yok (bölüm ${division}${section ? `, kısım ${section}` : ''}); ${DATA_TAB} bu sektörü içeren veri setini yükleyin.`,
  };
}

function matchOf(
  set: SectorDataset,
  { naceCode, periodYear, scale }: SectorQuery & { scale: SectorScale },
  division: string,
): SectorMatch {
  const level = set.naceLevel;
  const scaleFallback = set.scale !== scale;
  const age = periodYear - set.year;
  const bandEligible = age <= SECTOR_SET_MAX_AGE_YEARS.value;
  const place =
    level === 'bolum' ? `bölüm ${division}` : `kısım ${set.naceCode} (bölüm ${division} için set yok)`;
  const sentences = [
    `Şirketin NACE kodu ${naceCode}; ${place} setiyle eşleşti: ${set.naceName}, veri yılı ${set.year}, ${SECTOR_SCALE_LABELS[set.scale]}.`,
    scaleFallback && `${SECTOR_SCALE_LABELS[scale]} set bulunmadığı için Tüm ölçekler seti kullanıldı.`,
    bandEligible
      ? age > 0 && `Dönem yılı ${periodYear}; en güncel sektör verisi ${set.year} yılına aittir.`
      : `Veri yılı dönem yılından ${age} yıl eski olduğu için bantlar sektörden türetilmedi; kıyas yalnız bilgi amaçlıdır.`,
  ];
  return { set, level, scaleFallback, bandEligible, note: sentences.filter(Boolean).join(' ') };
}
