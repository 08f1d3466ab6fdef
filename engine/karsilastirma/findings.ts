/*
 * Turns the result of a comparison into findings for the user. Both exported functions give no
 * finding for a result that is 'eksik', and otherwise keep the rows that farkliMi picks. From
 * there genelBulgular makes one finding per group of rows, while mizanYevmiyeMotorBulgusu merges
 * all rows into a single finding and adds what is known of the journal itself: unbalanced vouchers
 * and a differing line count. Both quote their rows through largestFirst, so that a long list
 * stays short in the text.
 */
import { KARSILASTIRMA_TUR_BILGISI } from '#shared/karsilastirma/kinds.ts';
import { defined } from '#shared/money/defined.ts';
import { figure } from '#shared/money/figure.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { type FindingItem, ONEM_KARSILASTIRMA, satirlar } from '../bulgu/item.ts';
import { farkliMi, type KarsilastirmaSatiri, mutlakFark } from './compare.ts';
import type { TurSonucu } from './kind.ts';

const ONEM_MIZAN_YEVMIYE = { fark_var: 'yuksek' } as const;

const KARSILASTIRMA_BULGU_ORNEK_SAYISI = defined(
  { adet: 3 },
  'Bir bulgunun metni kısa kalır; tüm satırlar ekrandadır.',
  '2025-01-01',
);

/**
 * Sorts a copy, so the caller's rows keep their order. With mutlakFark of 5, 80, 20 and 1 it
 * returns the rows of 80, 20 and 5; rows that tie stay in the order they came in.
 */
const largestFirst = (rows: readonly KarsilastirmaSatiri[]) =>
  rows
    .toSorted((a, b) => mutlakFark(b).cmp(mutlakFark(a)))
    .slice(0, KARSILASTIRMA_BULGU_ORNEK_SAYISI.value.adet);

/**
 * Needs at least one row, since the title names the first one shown; groupBy in genelBulgular
 * makes no empty group. The title counts from all rows, not from those shown: of five rows it
 * names one and says "ve 4 kalem daha", while the description gives three reasons.
 */
function genelItem(
  { tur, kaynakEtiketi, solEtiket, sagEtiket }: TurSonucu,
  grup: string,
  rows: readonly KarsilastirmaSatiri[],
): FindingItem {
  const { ad, eylem, aciklama } = KARSILASTIRMA_TUR_BILGISI[tur];
  const shown = largestFirst(rows);
  // A single row with durum 'fark' sets the severity of the whole group; the 'eslesmeyen' level is
  // left for groups without such a row.
  return {
    anahtar: `${tur}:${grup}`,
    severity: ONEM_KARSILASTIRMA[rows.some(({ durum }) => durum === 'fark') ? 'fark' : 'eslesmeyen'],
    title: `${ad}: ${shown[0]?.etiket} tutarlarında fark var${rows.length > 1 ? ` (ve ${rows.length - 1} kalem daha)` : ''}`,
    description: satirlar(
      ...shown.map(({ neden }) => neden),
      kaynakEtiketi && `Karşılaştırma kaynağı: ${kaynakEtiketi}.`,
    ),
    action: eylem,
    basis: aciklama,
    figures: shown.flatMap(({ etiket, sol, sag, fark }) => [
      { label: `${etiket} · ${solEtiket}`, figure: toFigureDto(sol) },
      { label: `${etiket} · ${sagEtiket}`, figure: toFigureDto(sag) },
      { label: `${etiket} · Fark`, figure: toFigureDto(fark) },
    ]),
    sourceRef: `comparison_results:${tur}`,
    ...(tur === 'beyan_muavin' && { subType: 'beyan' }),
  };
}

/** Each group with lines that differ, and what is to be said of it. */
export function genelBulgular(result: TurSonucu, keeps: (row: KarsilastirmaSatiri) => boolean = () => true) {
  // The caller's filter runs before the grouping, so a group whose rows it drops entirely yields
  // no finding.
  const rows = result.durum === 'eksik' ? [] : result.tumSatirlar.filter(keeps).filter(farkliMi);
  // A row without a group stands under its own key. Groups come in the order in which their first
  // row appears.
  return [...Map.groupBy(rows, ({ grup, anahtar }) => grup ?? anahtar)].map(([grup, differing]) => ({
    grup,
    item: genelItem(result, grup, differing),
  }));
}

export interface YevmiyeButunlugu {
  importId: string | null;
  fisSayisi: number;
  /**
   * Counts all unbalanced vouchers, while the list below may name fewer; vouchersText tells the
   * rest from the difference.
   */
  dengesizFis: number;
  /** The first of them, as a reader looks for them: day and number. */
  dengesizFisler: readonly { tarih: string; fisNo: string | null }[];
  /**
   * May be negative, as the text takes its absolute value. Null and 0 both count as no difference.
   */
  kaynakSatirFarki: number | null;
}

/** ": 10.03.2025 tarihli 42 no.lu fiş; 11.03.2025 tarihli numarasız fiş ve 3 fiş daha" */
function vouchersText(vouchers: YevmiyeButunlugu['dengesizFisler'], all: number): string {
  if (!vouchers.length) return '';
  const named = vouchers.map(
    ({ tarih, fisNo }) => `${formatDateTR(tarih)} tarihli ${fisNo ? `${fisNo} no.lu` : 'numarasız'} fiş`,
  );
  // With 5 unbalanced vouchers of which 2 are named, this is 3; when all are named it is 0 and the
  // ending is left out.
  const more = all - vouchers.length;
  return `: ${named.join('; ')}${more > 0 ? ` ve ${formatInteger(more)} fiş daha` : ''}`;
}

export function mizanYevmiyeMotorBulgusu(
  result: TurSonucu,
  { importId, fisSayisi, dengesizFis, dengesizFisler, kaynakSatirFarki }: YevmiyeButunlugu,
): { durum: 'karsilastirilamadi' | 'uyumlu' | 'fark'; items: FindingItem[] } {
  // Ends before the voucher counts are looked at, so they make no finding here while the
  // comparison itself is impossible.
  if (result.durum === 'eksik') return { durum: 'karsilastirilamadi', items: [] };
  // Object.groupBy leaves out a key that got no rows, hence the empty defaults. The group 'toplam'
  // is set in mizan-yevmiye.ts and must stay the same in both places.
  const { totals = [], accounts = [] } = Object.groupBy(result.tumSatirlar.filter(farkliMi), ({ grup }) =>
    grup === 'toplam' ? 'totals' : 'accounts',
  );
  if (!totals.length && !accounts.length && !dengesizFis && !kaynakSatirFarki)
    return { durum: 'uyumlu', items: [] };
  const { eylem, aciklama } = KARSILASTIRMA_TUR_BILGISI.mizan_yevmiye;
  // Looks through all rows, not only the differing ones, so that a total that agrees still shows
  // its difference beside the other.
  const totalDifference = (key: string, label: string) =>
    result.tumSatirlar.flatMap(({ anahtar, fark }) =>
      anahtar === key ? { label, figure: toFigureDto(fark) } : [],
    );
  // Totals and accounts compete for the same few quoted reasons. Accounts are counted by group:
  // 120 differing in both debit and credit counts once.
  const item: FindingItem = {
    anahtar: 'mizan-yevmiye',
    severity: ONEM_MIZAN_YEVMIYE.fark_var,
    title:
      totals.length || accounts.length || kaynakSatirFarki
        ? 'Yevmiye ile mizan arasında fark var'
        : 'Yevmiyede borcu ve alacağı eşit olmayan fiş var',
    description: satirlar(
      ...largestFirst([...totals, ...accounts]).map(({ neden }) => neden),
      dengesizFis > 0 &&
        `${formatInteger(dengesizFis)} fişte borç ve alacak toplamı eşit değil (toplam ${formatInteger(fisSayisi)} fiş)${vouchersText(dengesizFisler, dengesizFis)}.`,
      kaynakSatirFarki
        ? `Kaynaktaki satır sayısı ile saklanan satır sayısı ${formatInteger(Math.abs(kaynakSatirFarki))} satır farklı; okuma yarıda kalmış olabilir.`
        : null,
      result.kaynakEtiketi && `Mizan kaynağı: ${result.kaynakEtiketi}.`,
    ),
    action: eylem,
    basis: aciklama,
    figures: [
      ...totalDifference('toplam:borc', 'Borç farkı'),
      ...totalDifference('toplam:alacak', 'Alacak farkı'),
      {
        label: 'Farklı ana hesap sayısı',
        figure: toFigureDto(figure(new Set(accounts.map(({ grup }) => grup)).size, [], { unit: 'adet' })),
      },
    ],
    sourceRef: importId ? `journal_imports:${importId}` : 'comparison_results:mizan_yevmiye',
  };
  return { durum: 'fark', items: [item] };
}
