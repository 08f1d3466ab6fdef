// The tax calendar holds the deadlines of all taxpayers; a company owes either corporate or income tax.
import type { CompanyType } from '../sirket/companies/company-types.ts';
import { normalizeForSearch } from '../text/folding.ts';

export const VERGI_MUKELLEFIYETI_ADLARI = {
  kurumlar: 'Kurumlar vergisi mükellefi',
  gelir: 'Gelir vergisi mükellefi',
} as const;
export type Mukellefiyet = keyof typeof VERGI_MUKELLEFIYETI_ADLARI;

const KINDS: Readonly<Partial<Record<CompanyType, Mukellefiyet>>> = {
  AS: 'kurumlar',
  LTD: 'kurumlar',
  KOOP: 'kurumlar',
  SAHIS: 'gelir',
  SERBEST_MESLEK: 'gelir',
};
const BASES: Readonly<Record<Mukellefiyet, string>> = { kurumlar: 'KVK md. 1', gelir: 'GVK md. 1' };

/** None for partnerships, associations and foundations: their type alone doesn't tell. */
export function sirketMukellefiyeti(
  type: CompanyType,
): { mukellefiyet: Mukellefiyet; dayanak: string } | null {
  const mukellefiyet = KINDS[type];
  return mukellefiyet ? { mukellefiyet, dayanak: BASES[mukellefiyet] } : null;
}

export function takvimSuzgeci(companyName: string, type: CompanyType) {
  const found = sirketMukellefiyeti(type);
  const name = found && VERGI_MUKELLEFIYETI_ADLARI[found.mukellefiyet];
  return {
    uygulandi: found !== null,
    mukellefiyet: found?.mukellefiyet ?? null,
    mukellefiyetAdi: name,
    dayanak: found?.dayanak ?? null,
    aciklama: name
      ? `${companyName}: ${name.toLocaleLowerCase('tr')} (${found.dayanak}). Karşı mükellefiyetin yıllık beyan ve ödeme satırları gizlendi; KDV, muhtasar, damga, SGK, e-Defter, MTV ve emlak satırları şirketin başka durumlarına bağlı olduğundan hep gösterilir.`
      : `${companyName} için mükellefiyet türü (kurumlar ya da gelir vergisi) şirket türünden anlaşılamıyor; takvimin tümü gösteriliyor.${type === 'DIGER' ? ' Şirket türünü Veri > Şirketler ekranından belirlerseniz takvim şirkete göre daralır.' : ''}`,
  };
}

interface CalendarRow {
  title: string;
  taxType: string;
}

/** Withholding and electronic ledgers name both taxes in their titles, and concern every company. */
const isOfIncomeTaxes = ({ taxType }: CalendarRow): boolean =>
  /gelir|kurum|gecici/.test(normalizeForSearch(taxType)) &&
  !/muhtasar|stopaj/.test(normalizeForSearch(taxType));

function kindOfRow(row: CalendarRow): Mukellefiyet | null {
  const title = normalizeForSearch(row.title);
  const corporate = title.includes('kurum');
  if (!isOfIncomeTaxes(row) || corporate === title.includes('gelir')) return null;
  return corporate ? 'kurumlar' : 'gelir';
}

/** A row whose taxpayer can't be told stays. */
export function takvimiSuz<Row extends CalendarRow>(
  rows: readonly Row[],
  { mukellefiyet }: { mukellefiyet: Mukellefiyet | null },
) {
  if (!mukellefiyet) return { kalan: [...rows], gizlenen: 0, belirlenemeyen: 0 };
  const kalan = rows.filter((row) => (kindOfRow(row) ?? mukellefiyet) === mukellefiyet);
  return {
    kalan,
    gizlenen: rows.length - kalan.length,
    belirlenemeyen: rows.filter((row) => isOfIncomeTaxes(row) && !kindOfRow(row)).length,
  };
}
