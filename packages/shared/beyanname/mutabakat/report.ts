/*
 * Turns a saved reconciliation into two printable documents: the full report for the company and a
 * letter to a single counterparty. Both start from the same result and share the period text, the
 * test for which rows are worth telling, and the table of documents. Counts for the full report
 * come from the summary figures and those for the letter from the party's own record, while the
 * rows come from a list that may have been cut short. The table is therefore given its total
 * separately and says how many documents it lacks. Sections with nothing to show are left out.
 */
import type { MutabakatSatiri, MutabakatSonucu } from '../../contracts/beyanname/mutabakat-sonucu.ts';
import { fieldError } from '../../errors/field-issues.ts';
import { MUTABAKAT_MEKTUP_REPORT_CODE, MUTABAKAT_REPORT_CODE } from '../../rapor/codes.ts';
import type { ReportColumn, ReportDocument, ReportSection, TableSection } from '../../rapor/document.ts';
import { figureCell } from '../../rapor/figure-cell.ts';
import { formatDate, formatDateTime } from '../../text/dates.ts';
import { formatInteger } from '../../text/display.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import type { FigureDto } from '../../wire/figure-dto.ts';
import { MUTABAKAT_DOSYA_TURU_ADLARI } from './invoice-list.ts';
import { MUTABAKAT_ESLESME_DURUM_ADLARI, MUTABAKAT_SORUMLULUK } from './matching/statuses.ts';

export interface SavedReconciliation {
  title: string;
  createdAt: string;
  companyName: string;
  /**
   * Only the letter prints it, as the sender's VKN; without one the company name stands alone.
   */
  taxNo: string | null;
  result: MutabakatSonucu;
}

/**
 * The key must equal a property of the row objects, and these differ by table: the documents table
 * fills `fark`, the table of parties `farkMinor`.
 */
const money = (key: string, label: string): ReportColumn => ({ key, label, type: 'para' });
/**
 * The unit of the figure picks the format: anything but 'para' is shown as a whole number, which
 * suits the document counts. `as const` keeps the literal types that the sections ask for.
 */
const item = (label: string, figure: FigureDto) =>
  ({ label, value: figureCell(figure), type: figure.unit === 'para' ? 'para' : 'tamsayi' }) as const;
export const daysOf = ({ baslangic, bitis }: MutabakatSonucu): string =>
  `${formatDate(baslangic)} – ${formatDate(bitis)}`;
/**
 * Every status but 'tam' counts as a difference, so a status added later would be told as one too.
 */
const isDifferent = ({ durum }: MutabakatSatiri) => durum !== 'tam';
/** Also what was booked late: the other side may have closed its month by then. */
const isTold = (row: MutabakatSatiri) => isDifferent(row) || row.gecKayit;

/** The result keeps only so many rows; `total` tells how many documents differ. */
const documentsTable = (
  rows: readonly MutabakatSatiri[],
  total: number,
  withParty: boolean,
): TableSection => ({
  type: 'table',
  heading: `Farklı belgeler (${formatInteger(total)})`,
  sheetName: 'Farklı belgeler',
  columns: [
    { key: 'durum', label: 'Durum', weight: 1.3 },
    { key: 'belgeNo', label: 'Belge no', weight: 1.7 },
    { key: 'tarih', label: 'Tarih', type: 'tarih' },
    ...(rows.some(({ gecKayit }) => gecKayit)
      ? [{ key: 'kayit', label: 'Kayıt tarihi', type: 'tarih' } as const]
      : []),
    ...(withParty ? [{ key: 'karsiTaraf', label: 'Karşı taraf', weight: 2.5 }] : []),
    money('faturaMinor', 'Fatura listesi'),
    money('muavinMinor', 'Muavin'),
    money('fark', 'Fark'),
  ],
  rows: rows.map(
    ({ durum, belgeNo, tarih, muavinTarih, gecKayit, karsiTaraf, faturaMinor, muavinMinor }) => ({
      durum: gecKayit && durum === 'tam' ? 'Geç kaydedildi' : MUTABAKAT_ESLESME_DURUM_ADLARI[durum],
      kayit: gecKayit ? muavinTarih : undefined,
      belgeNo: belgeNo ?? undefined,
      tarih: tarih ?? muavinTarih,
      karsiTaraf: karsiTaraf ?? undefined,
      faturaMinor: faturaMinor ?? undefined,
      muavinMinor: muavinMinor ?? undefined,
      fark: (faturaMinor ?? 0) - (muavinMinor ?? 0),
    }),
  ),
  source:
    rows.length < total
      ? `${formatInteger(total - rows.length)} belge listeye sığmadı; tümünü görmek için daha kısa bir tarih aralığını eşleştirin.`
      : 'Fark, fatura listesindeki tutardan muavindekinin çıkarılmasıyla bulunur.',
});

/**
 * Called only where `beyan.uygulanir` is set. The first section compares the totals of the period,
 * the second breaks the same comparison down by month.
 */
const declarationSections = ({ beyan }: MutabakatSonucu): ReportSection[] => [
  {
    type: 'keyValue',
    heading: 'KDV beyanıyla karşılaştırma',
    items: [
      item('Fatura matrahı', beyan.faturaMatrah),
      item('Beyan matrahı', beyan.beyanMatrah),
      item('Fark', beyan.fark),
    ],
  },
  {
    type: 'table',
    sheetName: 'Aylara göre matrah',
    columns: [
      { key: 'ay', label: 'Ay', type: 'ay' },
      money('faturaMatrahMinor', 'Fatura matrahı'),
      money('matrah', 'Beyan matrahı'),
      money('fark', 'Fark'),
      { key: 'kaynak', label: 'Kaynak', weight: 2.5 },
    ],
    rows: beyan.aylar.map(({ ay, faturaMatrahMinor, matrahMinor, farkMinor, tahmini, kaynak }) => {
      // Null is tested before `tahmini`, so a month without a value is 'eksik' even when it is
      // marked as an estimate. The test is for null and not for falsiness: a base of 0 stays a
      // real amount.
      const cell = (value: number | null) =>
        ({ value, status: value === null ? 'eksik' : tahmini ? 'tahmini' : 'kesin' }) as const;
      // The invoice base goes in as a bare number, as the status concerns only the declared base
      // and the difference reckoned from it.
      return {
        ay,
        faturaMatrahMinor,
        matrah: cell(matrahMinor),
        fark: cell(farkMinor),
        kaynak: kaynak?.label ?? 'Kayıt yok',
      };
    }),
  },
];

export function reconciliationDocument({
  title,
  createdAt,
  companyName,
  result,
}: SavedReconciliation): ReportDocument {
  const { ozet, dosya, muavin, uyarilar } = result;
  // Rows that match in full but were booked late. Late rows that also differ are left out here
  // because the summary counts below already hold them; otherwise the total would count them
  // twice.
  const late = result.satirlar.filter((row) => row.gecKayit && !isDifferent(row));
  // Taken from the summary and not from `satirlar`, which may be cut short. With 3 partial, 2 only
  // in the list and 1 only in the ledger it is 6; one late row makes the table's total 7, and if
  // only 5 rows were kept its source line says that 2 did not fit.
  const differing = [ozet.kismiSayisi, ozet.yalnizFaturaSayisi, ozet.yalnizMuavinSayisi].reduce(
    (sum, { value }) => sum + Number(value),
    0,
  );
  // Parties without a differing document are dropped, so one with late bookings alone does not
  // appear. A party without a name is shown by its key.
  const parties: TableSection = {
    type: 'table',
    heading: 'Farkı olan karşı taraflar',
    sheetName: 'Karşı taraflar',
    columns: [
      { key: 'karsiTaraf', label: 'Karşı taraf', weight: 3 },
      { key: 'farkliSayisi', label: 'Farklı belge', type: 'tamsayi' },
      money('faturaMinor', 'Fatura listesi'),
      money('muavinMinor', 'Muavin'),
      money('farkMinor', 'Fark'),
    ],
    rows: result.karsiTaraflar
      .filter(({ farkliSayisi }) => farkliSayisi)
      .map((party) => ({ ...party, karsiTaraf: party.karsiTaraf ?? party.karsiKey })),
  };
  // The optional sections are spread from empty arrays, which keeps the order of the others fixed.
  // Late bookings alone bring the documents table but not the parties: with no differences and 2
  // late rows, only the former appears, headed with 2.
  return {
    code: MUTABAKAT_REPORT_CODE,
    title: 'e-Fatura mutabakat raporu',
    subtitle: title,
    scope: [
      { label: 'Şirket', value: companyName },
      { label: 'Dönem', value: daysOf(result) },
      { label: 'Fatura listesi', value: `${dosya.fileName} (${MUTABAKAT_DOSYA_TURU_ADLARI[dosya.kind]})` },
      { label: 'Muavin', value: `${muavin.label}, ${result.hesapOneki} hesapları` },
      { label: 'Kayıt zamanı', value: formatDateTime(createdAt) },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Özet',
        items: [
          item('Fatura listesi toplamı', ozet.faturaToplam),
          item('Muavindeki fatura hareketleri', ozet.muavinToplam),
          item('Toplam fark', ozet.toplamFark),
          item('Eşleşen belge', ozet.tamSayisi),
          item('Tutarı farklı belge', ozet.kismiSayisi),
          item('Yalnız listede olan belge', ozet.yalnizFaturaSayisi),
          item('Yalnız muavinde olan belge', ozet.yalnizMuavinSayisi),
        ],
      },
      ...(uyarilar.length ? [{ type: 'warning', level: 'uyari', messages: uyarilar } as const] : []),
      ...(result.beyan.uygulanir ? declarationSections(result) : []),
      ...(differing ? [parties] : []),
      ...(differing || late.length
        ? [documentsTable(result.satirlar.filter(isTold), differing + late.length, true)]
        : []),
    ],
    footnotes: result.notlar,
    disclaimer: MUTABAKAT_SORUMLULUK,
  };
}

/** To one counterparty, named by its key or its name; it holds nothing of the others. */
export function counterpartyLetter(
  { companyName, taxNo, result }: SavedReconciliation,
  named: string,
): ReportDocument {
  // The exact key goes first, over all parties, so that a name can't win over a key. Names are
  // compared in folded form but must match in whole; of several parties with the same folded name
  // the first is taken.
  const party =
    result.karsiTaraflar.find(({ karsiKey }) => karsiKey === named) ??
    result.karsiTaraflar.find(
      ({ karsiTaraf }) => normalizeForSearch(karsiTaraf) === normalizeForSearch(named),
    );
  if (!party)
    throw fieldError(
      'karsiTaraf',
      'Bu mutabakatta böyle bir karşı taraf yok. Vergi numarasını ya da unvanını tam yazın.',
    );
  // Picked by key and not by name, so that another party of the same name can't slip into the
  // letter. The list may be cut short, so this can be empty although the party has differences;
  // the table is then left out.
  const rows = result.satirlar.filter((row) => row.karsiKey === party.karsiKey && isTold(row));
  // These rows have all passed `isTold`, so those that don't differ are the late ones. Added to
  // `farkliSayisi` they give the table's total: 3 differing documents of which 2 were kept, and 1
  // late, make 3 rows of 4.
  const lateCount = rows.filter((row) => !isDifferent(row)).length;
  const opening = `${daysOf(result)} döneminde aramızda düzenlenen faturaları e-Fatura listesiyle ve defter kayıtlarımızla karşılaştırdık.`;
  // The sentence on late bookings points to documents below. That holds because a `lateCount`
  // above zero means that `rows` isn't empty, and so the table is there.
  const request = party.farkliSayisi
    ? 'Aşağıdaki belgelerde fark bulunmaktadır. Belgeleri kendi kayıtlarınızla karşılaştırmanızı; eksik ya da farklı olanların örneğini ve açıklamanızı iletmenizi rica ederiz.'
    : `Fark bulunmamıştır.${lateCount ? ' Aşağıdaki belgeler defterimize düzenlendikleri aydan sonra kaydedilmiştir.' : ''} Aşağıdaki toplamın kayıtlarınızla uyuştuğunu teyit etmenizi rica ederiz.`;
  // The table is built without its party column, since each row belongs to the addressee. Warnings
  // and notes of the whole reconciliation are not passed on.
  return {
    code: MUTABAKAT_MEKTUP_REPORT_CODE,
    title: 'Fatura mutabakat mektubu',
    fileLabel: party.karsiTaraf ?? party.karsiKey,
    scope: [
      { label: 'Gönderen', value: taxNo ? `${companyName} (VKN ${taxNo})` : companyName },
      { label: 'Alıcı', value: party.karsiTaraf ?? party.karsiKey },
      { label: 'Dönem', value: daysOf(result) },
    ],
    sections: [
      { type: 'paragraph', heading: 'Sayın yetkili,', text: `${opening} ${request}` },
      {
        type: 'keyValue',
        items: [
          { label: 'e-Fatura listesindeki toplam', value: party.faturaMinor, type: 'para' },
          { label: 'Defter kayıtlarımızdaki toplam', value: party.muavinMinor, type: 'para' },
          { label: 'Fark', value: party.farkMinor, type: 'para' },
        ],
      },
      ...(rows.length ? [documentsTable(rows, party.farkliSayisi + lateCount, false)] : []),
      {
        type: 'paragraph',
        text: `Bu mektup yalnız faturaları kapsar; cari hesap bakiyesi mutabakatı değildir. Saygılarımızla, ${companyName}`,
      },
    ],
  };
}
