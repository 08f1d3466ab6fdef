/*
 * Turns a finished reconciliation result into the findings to be stored. One finding concerns the
 * invoice list against the ledger, the other the list's base against the VAT return, and either
 * may be absent. Late-booked sales share the key of the ledger finding and are reported in its
 * place when nothing differs and nothing is left unmatched. The functions compute no
 * reconciliation themselves; they read the figures and counts in the result.
 */
import { ONEM_KARSILASTIRMA } from '#engine/bulgu/item.ts';
import { TOLERATED_MINOR } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { BOOKING_DELAY_DAYS } from '#shared/beyanname/mutabakat/matching/match.ts';
import { countsOf } from '#shared/beyanname/mutabakat/matching/outcome.ts';
import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { FindingItem } from '../../bulgu/write.ts';

/** The findings of one list and account prefix are written together, whoever computed them. */
export const mutabakatScope = (fileId: string, accountPrefix: string): string =>
  `mutabakat:${fileId}:${accountPrefix}`;
export const mutabakatScopeKey = ({ dosya, hesapOneki }: MutabakatSonucu): string =>
  mutabakatScope(dosya.id, hesapOneki);

/**
 * Figures carry their value in a form that has to be converted before comparing, so that "0" and
 * "0.00" both count as zero.
 */
const isNotZero = ({ value }: FigureDto) => Number(value) !== 0;

function ledgerFinding(result: MutabakatSonucu, sourceRef: string): FindingItem | null {
  const { dosya, hesapOneki, ozet, uyarilar } = result;
  const { partialCount, unmatchedCount } = countsOf(result);
  // A total difference of zero is not enough, because partial matches can cancel out: one row 50
  // too high and another 50 too low sum to nothing, yet both need attention.
  const differs = isNotZero(ozet.toplamFark) || partialCount > 0;
  // Unmatched rows alone still give a finding, at the `eslesmeyen` severity instead of `fark`.
  // Late sales get their turn when neither is present, so the two never compete for the same key.
  if (!differs && !unmatchedCount) return lateSales(result, sourceRef);
  return {
    anahtar: mutabakatScopeKey(result),
    severity: ONEM_KARSILASTIRMA[differs ? 'fark' : 'eslesmeyen'],
    title: `${dosya.fileName}: e-fatura listesi ile ${hesapOneki} muavini arasında fark var`,
    description: [
      'Fatura listesindeki ve muavindeki hareketler belge numarası, karşı taraf, tutar ve tarihe göre eşleştirildi; eşleşmeyen veya tutarı farklı satırlar kaldı.',
      ...uyarilar,
    ].join('\n'),
    action:
      'Mutabakat ekranındaki eşleşmeyen ve kısmi eşleşen satırları inceleyin; eksik faturayı veya hatalı kaydı düzeltin.',
    basis: 'e-Fatura / e-Arşiv listesi ile muavin karşılaştırması.',
    figures: [
      { label: 'Fatura ile muavin toplam farkı', figure: ozet.toplamFark },
      { label: 'Yalnız faturada olan satır sayısı', figure: ozet.yalnizFaturaSayisi },
      { label: 'Yalnız muavinde olan satır sayısı', figure: ozet.yalnizMuavinSayisi },
    ],
    sourceRef,
  };
}

/** VAT of a purchase may wait, that of a sale may not. */
function lateSales(
  { dosya, hesapOneki, satirlar, gecSatisSayisi = 0, ...result }: MutabakatSonucu,
  sourceRef: string,
): FindingItem | null {
  // Covers both a missing count, which defaults to zero, and a count of zero.
  if (!gecSatisSayisi) return null;
  // The first late row in list order serves as the example in the description. If the rows hold
  // none, the sentence gives the count alone.
  const first = satirlar.find(({ gecKayit }) => gecKayit);
  return {
    anahtar: mutabakatScope(dosya.id, hesapOneki),
    severity: ONEM_KARSILASTIRMA.eslesmeyen,
    title: `${dosya.fileName}: geç kaydedilen satış faturaları var`,
    description: `${formatInteger(gecSatisSayisi)} satış faturası düzenlendiği aydan sonra kaydedilmiş${first ? `; ilki ${first.belgeNo ?? 'numarasız'} (${formatDate(first.tarih)}, kaydı ${formatDate(first.muavinTarih)})` : ''}.`,
    action:
      'Faturaların KDV’sinin düzenlendikleri ayın beyannamesinde yer aldığını kontrol edin; yoksa düzeltme verin.',
    basis: BOOKING_DELAY_DAYS.basis,
    figures: [{ label: 'Eşleşen belge', figure: result.ozet.tamSayisi }],
    sourceRef,
  };
}

function declarationFinding(
  { dosya, hesapOneki, beyan }: MutabakatSonucu,
  sourceRef: string,
): FindingItem | null {
  // An estimated difference is no ground for telling the user that a filed return is wrong, so it
  // gives no finding.
  if (!beyan.uygulanir || beyan.fark.status === 'tahmini') return null;
  // The value is in whole currency units and the tolerance in minor ones, hence the factor: -12.50
  // becomes 1250 before the comparison. A difference in either direction counts, and one exactly
  // at the tolerance is let through.
  if (Math.abs(Number(beyan.fark.value)) * 100 <= TOLERATED_MINOR) return null;
  // The key has a prefix of its own, so this finding can stand beside the ledger finding of the
  // same list and account prefix.
  return {
    anahtar: `mutabakat-beyan:${dosya.id}:${hesapOneki}`,
    subType: 'beyan',
    severity: ONEM_KARSILASTIRMA.fark,
    title: `${dosya.fileName}: fatura matrahı ile KDV beyannamesi matrahı farklı`,
    description: `Fatura listesinin matrahı, ${beyan.kaynak} kaynaklı KDV beyannamesi matrahıyla uyuşmuyor.`,
    action:
      'Fark çıkan ayları KDV beyannameleri ve fatura listesiyle karşılaştırın; eksik veya fazla beyanı düzeltin.',
    basis: 'KDV beyannamesi matrahı ile e-fatura matrahı karşılaştırması.',
    figures: [
      { label: 'Fatura matrahı', figure: beyan.faturaMatrah },
      { label: 'Beyan matrahı', figure: beyan.beyanMatrah },
      { label: 'Fark', figure: beyan.fark },
    ],
    sourceRef,
  };
}

/**
 * Nulls become empty arrays and vanish in the flattening, so a result without differences gives an
 * empty array. Both findings point to the same saved reconciliation record.
 */
export const mutabakatBulgulari = (result: MutabakatSonucu, recordId: string): FindingItem[] =>
  [ledgerFinding, declarationFinding].flatMap(
    (find) => find(result, `reconciliation_matches:${recordId}`) ?? [],
  );
