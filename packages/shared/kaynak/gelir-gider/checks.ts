/*
 * Applies a list of rules to the income and expense tables and words their counts as checks for
 * the summary. Tables without a record are set aside first; then each rule is asked for its count
 * per table, and the answers decide whether it reports a finding, a pass, a check that couldn't be
 * made, or nothing. Notes on tables without a record for the year come last. The order of the
 * rules is the order of the checks in the result.
 */
import { formatInteger } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import type { GelirGiderKontrolu } from './schema.ts';
import { SIDE_NAMES } from './tables.ts';
import { recordsOf, type YearTable } from './year.ts';

interface Rule {
  kod: string;
  ad: string;
  /** The records that it finds; none when the table lacks the column. */
  count(table: YearTable): number | null;
  /**
   * The level of a finding; a rule that finds nothing doesn't use it.
   */
  durum: 'uyari' | 'bilgi';
  /** Follows "Gelir tablosunda 3, gider tablosunda 1". */
  found: string;
  /** A rule without it is listed only when it finds something. */
  passed?: string;
}

const RULES: readonly Rule[] = [
  {
    kod: 'toplam',
    ad: 'Toplam tutarlılığı',
    // Like the other counts in kontrol, this one covers the whole table, so records outside the
    // year are in it.
    count: ({ kontrol }) => kontrol.tutarsiz,
    durum: 'uyari',
    found: 'kaydın toplamı, KDV hariç tutar ile KDV’nin toplamına eşit değil.',
    passed: 'Her kaydın toplamı, KDV hariç tutar ile KDV’nin toplamına eşit.',
  },
  {
    kod: 'kdv_orani',
    ad: 'KDV oranı uyumu',
    // Null when the table has no rate column; with no such column in either table the check ends
    // as "yapilamadi".
    count: ({ kontrol }) => kontrol.oranUyumsuz,
    durum: 'uyari',
    found: 'kaydın KDV tutarı, yazılı oranla hesaplanandan farklı.',
    passed: 'KDV oranı yazılı tablolarda her kaydın KDV tutarı oranıyla uyumlu.',
  },
  {
    kod: 'negatif',
    ad: 'Eksi tutarlar',
    // Goes by the net amount alone.
    count: ({ kontrol }) => kontrol.negatif,
    durum: 'bilgi',
    found: 'kaydın tutarı eksi (iade ya da düzeltme olabilir); toplamlardan düşüldü.',
    passed: 'Eksi tutarlı kayıt yok.',
  },
  {
    kod: 'aysiz',
    ad: 'Ay bilgisi',
    count: ({ kontrol }) => kontrol.aysiz,
    durum: 'uyari',
    found: 'kaydın ayı belirlenemedi; bu kayıtlar hiçbir ayın satırında yer almaz.',
    passed: 'Her kaydın ayı belli.',
  },
  {
    kod: 'tarihsiz',
    ad: 'İşlem tarihi',
    // A group has no year when its records bear no date or the table has no date column.
    count: ({ groups }) => recordsOf(groups.filter(({ yil }) => yil === null)),
    durum: 'uyari',
    found: 'kaydın işlem tarihi yok; bu yıla ait sayıldı. Kopyanın bu yıla ait olduğunu doğrulayın.',
  },
  {
    kod: 'baska_yil',
    ad: 'Dönem dışı kayıtlar',
    // The records of all month groups less those kept for the year: 120 read and 100 kept gives
    // 20.
    count: ({ aylik, groups }) => recordsOf(aylik) - recordsOf(groups),
    durum: 'uyari',
    found:
      'kayıt bu hesap döneminin dışındaki bir aya ait; aylık ve yıllık toplamlara katılmadı, KDV oranı dağılımında ve denetimlerde yer alır.',
  },
  {
    kod: 'kapsam',
    ad: 'Okunamayan kayıtlar',
    // The same number makes the year's and the months' totals partial figures instead of exact
    // ones.
    count: ({ unread }) => unread,
    durum: 'uyari',
    found: 'kayıt, tablo çok fazla yıla ve aya dağıldığı için toplanamadı; toplamlar eksik olabilir.',
  },
  {
    kod: 'onay',
    ad: 'Onay işareti',
    count: ({ kontrol }) => kontrol.onayDolu,
    durum: 'bilgi',
    found: 'kayıtta onay işareti dolu; işaretin anlamı doğrulanmadığı için kayıtlar ayrılmadan toplandı.',
  },
  {
    kod: 'tip',
    ad: 'Tip işareti',
    count: ({ kontrol }) => kontrol.tipDolu,
    durum: 'bilgi',
    found: 'kayıtta tip işareti dolu; işaretin anlamı doğrulanmadığı için kayıtlar ayrılmadan toplandı.',
  },
];

/** What the counts say of the records; tables without any have nothing to pass. */
export function checksOf(tables: readonly YearTable[]): GelirGiderKontrolu[] {
  // Goes by the records of the whole table, so a table that holds only other years' records is
  // still checked.
  const filled = tables.filter(({ kontrol }) => kontrol.satir > 0);
  if (!filled.length) return [];
  // Rules that return null drop out through the empty list. The unfiltered tables go to
  // emptyTables, since a table without any record is just what it has to report.
  return [...RULES.flatMap((rule) => applyRule(rule, filled) ?? []), ...emptyTables(tables)];
}

function applyRule(
  { kod, ad, count, durum, found, passed }: Rule,
  tables: readonly YearTable[],
): GelirGiderKontrolu | null {
  // The filter drops 0 and null alike: with 3 in the income table and null in the expense table,
  // only the income table is named.
  const places = tables
    .filter(count)
    .map((table) => `${table.side} tablosunda ${formatInteger(count(table))}`);
  if (places.length) return { kod, ad, durum, mesaj: capitalized(`${places.join(', ')} ${found}`) };
  if (!passed) return null;
  // One table with the column is enough for a pass; "yapilamadi" needs null from all of them,
  // which is why 0 and null must stay apart in the counts.
  return tables.some((table) => count(table) !== null)
    ? { kod, ad, durum: 'gecti', mesaj: passed }
    : { kod, ad, durum: 'yapilamadi', mesaj: 'Gereken sütun tablolarda bulunamadığı için denetlenemedi.' };
}

/** Beside the other side's records, the zeros of an empty table would pass for the year's result. */
const emptyTables = (tables: readonly YearTable[]): GelirGiderKontrolu[] =>
  tables
    .filter(({ groups }) => !groups.length)
    .map(({ side }) => ({
      kod: `${side}_bos`,
      ad: `${SIDE_NAMES[side]} kayıtları`,
      durum: 'uyari',
      mesaj: `${SIDE_NAMES[side]} tablosunda bu yıla ait kayıt yok.`,
    }));
