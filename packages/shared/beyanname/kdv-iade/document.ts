/*
 * Lays out a finished refund package as a report document. paketBelgesi writes the package-wide
 * sections first and then appends what listeBolumleri returns for each list, in the order the
 * package holds them. A list whose code has a name in TABLE_NAMES becomes an invoice table through
 * faturaTablosu; another becomes a table of its kalemler, a notice on its state, or both. Totals
 * and differences arrive ready in the package and are just turned into cells here.
 */
import type { IadeListeSatiri } from '../../contracts/beyanname/kdv-iade-dosya.ts';
import { KDV_IADE_DOSYA_RAPOR_KODU } from '../../rapor/codes.ts';
import type { ReportDocument, ReportSection, TableSection, WarningSection } from '../../rapor/document.ts';
import { figureCell } from '../../rapor/figure-cell.ts';
import { formatDate } from '../../text/dates.ts';
import { UYUM_DISCLAIMER } from '../../text/disclaimers.ts';
import { EMPTY_VALUE, formatInteger } from '../../text/display.ts';
import {
  IADE_DURUM_ADLARI,
  IADE_YONU_ADLARI,
  type IadeListeKodu,
  KDV_IADE_DOSYA_EKRAN_SATIRI,
  KDV_IADE_LISTE_TANIMLARI,
} from './definitions.ts';
import type { IadeDosyasi } from './package.ts';
import type { IadeListesi } from './rows.ts';

/**
 * An entry here decides the layout as well as the name: listeBolumleri reads satirlar for a code
 * that has one and kalemler for a code that hasn't. The same text serves as heading and sheet
 * name.
 */
const TABLE_NAMES: Readonly<Partial<Record<IadeListeKodu, string>>> = {
  indirilecek: 'İndirilecek KDV',
  satis: 'Satış faturaları',
  iade: 'İade faturaları',
};
/**
 * A column key without an entry gets weight 1 in columnsOf, so malHizmet weighs three times as
 * much as tarih.
 */
const WEIGHTS: Readonly<Partial<Record<string, number>>> = {
  karsiUnvan: 3,
  malHizmet: 3,
  kalem: 3,
  belgeNo: 2,
  karsiVkn: 1.4,
};

/** A row by the keys of the lists' columns; amounts in kuruş. */
export const cellsOf = (
  row: IadeListeSatiri,
): Readonly<Record<string, string | number | null | undefined>> => ({
  tarih: row.tarih,
  belgeNo: row.belgeNo,
  karsiUnvan: row.karsiUnvan ?? EMPTY_VALUE,
  karsiVkn: row.karsiVkn ?? EMPTY_VALUE,
  malHizmet: row.malHizmet ?? EMPTY_VALUE,
  istisnaKodu: row.istisnaKodu ?? EMPTY_VALUE,
  matrah: row.matrahMinor,
  kdv: row.kdvMinor,
  tevkifat: row.tevkifatMinor ?? undefined,
  indirimDonemi: row.indirimDonemi,
  iadeYonu: row.iadeYonu ? IADE_YONU_ADLARI[row.iadeYonu] : EMPTY_VALUE,
});

/**
 * The keys must match those of the row objects: cellsOf for invoice lists, kalem and tutar for the
 * item table.
 */
const columnsOf = (kod: IadeListeKodu) =>
  KDV_IADE_LISTE_TANIMLARI.value[kod].kolonlar.map(({ key, ad, tur }) => ({
    key,
    label: ad,
    type: tur,
    weight: WEIGHTS[key] ?? 1,
  }));

/**
 * The totals are the list's own figures, not sums of the rows, so they keep what the figure says
 * about missing amounts. A list without a tevkifat figure gets no total in that column, since
 * spreading a falsy value adds nothing.
 */
const faturaTablosu = (
  { kod, satirlar, matrah, kdv, tevkifat, kaynakOzeti }: IadeListesi,
  name: string,
): TableSection => ({
  type: 'table',
  heading: `${name} (${formatInteger(satirlar.length)} fatura)`,
  sheetName: name,
  landscape: true,
  columns: columnsOf(kod),
  rows: satirlar.map(cellsOf),
  totalsLabel: 'Toplam',
  totals: {
    matrah: figureCell(matrah, 'TRY'),
    kdv: figureCell(kdv, 'TRY'),
    ...(tevkifat && { tevkifat: figureCell(tevkifat, 'TRY') }),
  },
  source: [
    `${kaynakOzeti}. İade faturaları eksi yazılmıştır.`,
    ...(kod === 'indirilecek' ? ['İndirim dönemi fatura tarihinin ayıdır; doğrulanmalıdır.'] : []),
    `Ekranda ilk ${KDV_IADE_DOSYA_EKRAN_SATIRI.value.satir} satır gösterilir; Excel tümünü kapsar.`,
  ].join(' '),
});

/**
 * Null messages are dropped, so callers can pass optional texts as they are.
 */
const notice = (
  level: WarningSection['level'],
  title: string,
  ...messages: (string | null)[]
): WarningSection => ({
  type: 'warning',
  level,
  title,
  messages: messages.filter((message) => message !== null),
});

function listeBolumleri(list: IadeListesi): ReportSection[] {
  const { kod, ad, durum, neden, nasilTamamlanir, satirlar, kalemler } = list;
  const name = TABLE_NAMES[kod];
  // An invoice list without rows yields a warning instead of an empty table. With rows, neden
  // follows the table as information, and nasilTamamlanir is not shown.
  if (name)
    return satirlar.length
      ? [faturaTablosu(list, name), ...(neden ? [notice('bilgi', `${ad}: dikkat`, neden)] : [])]
      : [notice('uyari', `${ad}: hazırlanamadı`, neden ?? 'Liste boş.', nasilTamamlanir)];
  // The sheet name is fixed, so this layout suits one list with kalemler per document.
  const items: TableSection = {
    type: 'table',
    heading: ad,
    sheetName: 'Yüklenilen KDV',
    columns: columnsOf(kod),
    rows: kalemler.map(({ label, figure }) => ({ kalem: label, tutar: figureCell(figure, 'TRY') })),
    source: 'Mevcut KDV iade analizinin yüklenilen KDV dökümü (Mevzuat › Hesaplayıcılar › KDV İade Analizi).',
  };
  const state = notice(
    durum === 'eksik' ? 'uyari' : 'bilgi',
    `${ad}: ${IADE_DURUM_ADLARI[durum]}`,
    neden,
    nasilTamamlanir,
  );
  // Table and notice are independent: yuklenilenListesi keeps its kalemler even when the total is
  // unknown, and then both appear. A list that is hazir shows no notice.
  return [...(kalemler.length ? [items] : []), ...(durum === 'hazir' ? [] : [state])];
}

/**
 * The company's label is passed in because IadeDosyasi leaves out companyId. In the index a count
 * appears only beside a total, so the customs list, whose toplam is null, leaves both cells empty.
 */
export function paketBelgesi(file: IadeDosyasi, companyLabel: string): ReportDocument {
  const { uyarilar, muavinKarsilastirma: ledger } = file;
  return {
    code: KDV_IADE_DOSYA_RAPOR_KODU,
    title: 'KDV iade dosyası',
    scope: [
      { label: 'Şirket', value: companyLabel },
      { label: 'İade türü', value: file.turAdi },
      { label: 'Dönem', value: `${formatDate(file.baslangic)} – ${formatDate(file.bitis)}` },
      { label: 'Durum', value: IADE_DURUM_ADLARI[file.durum] },
    ],
    sections: [
      ...(uyarilar.length ? [notice('uyari', 'Uyarılar', ...uyarilar.map(({ ileti }) => ileti))] : []),
      {
        type: 'table',
        heading: 'Belge dizini',
        columns: [
          { key: 'ad', label: 'Liste', weight: 3 },
          { key: 'durum', label: 'Durum' },
          { key: 'sayi', label: 'Kayıt', type: 'tamsayi' },
          { key: 'toplam', label: 'Toplam', type: 'para' },
        ],
        rows: file.belgeDizini.map(({ ad, durum, kayitSayisi, toplam }) => ({
          ad,
          durum: IADE_DURUM_ADLARI[durum],
          sayi: toplam && kayitSayisi.value !== null ? figureCell(kayitSayisi) : undefined,
          toplam: toplam ? figureCell(toplam, 'TRY') : undefined,
        })),
        source: 'Toplam, satış listesinde matrah; diğer listelerde KDV’dir.',
      },
      notice('bilgi', 'Dosyaya sizin ekleyeceğiniz belgeler', ...file.programDisiBelgeler),
      {
        type: 'keyValue',
        heading: '191 İndirilecek KDV ile karşılaştırma',
        items: [
          { label: 'Gelen faturaların KDV’si', value: figureCell(ledger.listeKdv, 'TRY'), type: 'para' },
          { label: '191 borç hareketi', value: figureCell(ledger.muavin191, 'TRY'), type: 'para' },
          { label: 'Fark', value: figureCell(ledger.fark, 'TRY'), type: 'para' },
        ],
      },
      { type: 'paragraph', text: ledger.aciklama },
      ...file.listeler.flatMap(listeBolumleri),
    ],
    footnotes: [`Dayanak: ${file.dayanak}.`, `Satış listesi: ${file.satisKurali}`, file.yuklemeNotu],
    disclaimer: UYUM_DISCLAIMER,
  };
}
