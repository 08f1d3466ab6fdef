// Which sales give a right to a refund of a kind.
import type { IadeListeSatiri } from '../../contracts/beyanname/kdv-iade-dosya.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { type Decimal, HUNDRED } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatMonthOrYear } from '../../text/dates.ts';
import { formatInteger, formatMoneyMinor, readDecimal } from '../../text/display.ts';
import type { KdvIadeTuru } from '../../vergi/kdv/refund-kinds.ts';
import type { KdvKirilimi } from '../efatura/invoice.ts';
import { withReturnSign } from '../efatura/lira.ts';
import { IADE_YONU_KURALI, XML_YUKLE } from './definitions.ts';
import { type HazirFatura, inLira, type TutarFarki, type YonOzeti } from './pool.ts';
import {
  type IadeListesi,
  invoiceList,
  joinedReasons,
  missingList,
  satirOlustur,
  shortcomings,
  sourceSummary,
  tutarFarkiNotu,
} from './rows.ts';

/**
 * The conditions are alternatives. satisSec first asks whether the whole invoice qualifies by
 * type, profile or withholding, and only then looks at its parts by rate or by code.
 */
export interface SatisSecimKurali {
  aciklama: string;
  /** Profiles and types that take the whole invoice. */
  profiller?: readonly string[];
  tipler?: readonly string[];
  /** Exemption codes that take their part of an invoice. */
  istisnaKodlari?: readonly string[];
  /**
   * Parts are then chosen by their rate alone; satisSec doesn't look at istisnaKodlari for such a
   * rule.
   */
  indirimliOran?: true;
  /**
   * Takes any invoice with withheld VAT as a whole, and makes invoiceList total the withholding.
   */
  tevkifat?: true;
}

/**
 * The record is typed by KdvIadeTuru, so a new kind doesn't compile until it has a rule. Types,
 * profiles and codes are compared as exact texts.
 */
export const SATIS_SECIM_KURALLARI = defined<Readonly<Record<KdvIadeTuru, SatisSecimKurali>>>(
  {
    ihracat: {
      aciklama: 'IHRACAT senaryosundaki faturalar ile 301 istisna kodlu tutarlar alınır.',
      profiller: ['IHRACAT'],
      istisnaKodlari: ['301'],
    },
    hizmetIhracati: { aciklama: '302 istisna kodlu tutarlar alınır.', istisnaKodlari: ['302'] },
    ihracKayitli: {
      aciklama: 'IHRACKAYITLI tipindeki faturalar ile 701 kodlu tutarlar alınır.',
      tipler: ['IHRACKAYITLI'],
      istisnaKodlari: ['701'],
    },
    uluslararasiTasimacilik: { aciklama: '311 istisna kodlu tutarlar alınır.', istisnaKodlari: ['311'] },
    diplomatik: { aciklama: '312 ve 313 istisna kodlu tutarlar alınır.', istisnaKodlari: ['312', '313'] },
    indirimliOran: {
      aciklama: 'KDV oranı (I) ya da (II) sayılı listenin oranına eşit olan tutarlar alınır.',
      indirimliOran: true,
    },
    tevkifat: {
      aciklama: 'Tevkifat tutarı taşıyan ya da tevkifat tipinde düzenlenen faturalar alınır.',
      tipler: ['TEVKIFAT', 'YTBTEVKIFAT', 'TEVKIFATIADE', 'YTBTEVKIFATIADE'],
      tevkifat: true,
    },
  },
  'UBL-TR kod listeleri, bilindiği kadarıyla; faturadaki kodun işleme uyduğu ayrıca doğrulanmalıdır.',
  '2026-01-01',
);

/** As fractions; none while the legal parameters lack one of them. */
export type ReducedRates = readonly Decimal[] | null;

/** What lowered the period's sales without VAT under no export's number: goods that came back, and cuts of prices. */
export interface UnnamedDeductions {
  /**
   * Returns booked on account 610 without VAT, in kuruş. They aren't taken off the list;
   * satisListesi only reports them.
   */
  iadeMinor: number;
  /**
   * The same for price cuts on accounts 611 and 612.
   */
  indirimMinor: number;
}

/**
 * Zeros are falsy, so neither of the two reasons appears.
 */
export const NO_DEDUCTIONS: UnnamedDeductions = { iadeMinor: 0, indirimMinor: 0 };

/**
 * A row has room for one code: of parts with 301 and 302 only the one that comes first is shown.
 * Parts without a code are passed over.
 */
const firstCode = (parts: readonly KdvKirilimi[]) =>
  parts.find(({ istisnaKodu }) => istisnaKodu)?.istisnaKodu ?? null;

/** The row of what the rule takes of an invoice. */
function satisSec(invoice: HazirFatura, rule: SatisSecimKurali, rates: ReducedRates): IadeListeSatiri | null {
  const { fatura } = invoice;
  const { profil, tip, kirilimlar, tevkifatMinor, iade } = fatura;
  // Withholding of zero or null doesn't qualify an invoice by itself, though its type still may.
  const isWhole =
    rule.tipler?.includes(tip ?? '') ||
    rule.profiller?.includes(profil ?? '') ||
    (rule.tevkifat && tevkifatMinor);
  // Keeps the amounts of the whole invoice, its withholding included, whatever codes its parts
  // have.
  if (isWhole) return satirOlustur(invoice, { istisnaKodu: firstCode(kirilimlar) });
  // Rates are fractions while oran is a percentage, so 0.10 times 100 is compared with 10, as
  // decimals and not as text. Without rates no part matches.
  const parts = kirilimlar.filter(({ oran, istisnaKodu }) =>
    rule.indirimliOran
      ? rates?.some((rate) => readDecimal(oran)?.eq(rate.times(HUNDRED)))
      : rule.istisnaKodlari?.includes(istisnaKodu ?? ''),
  );
  // One unknown part makes the whole sum unknown: 200 and null give null, because 200 would pass
  // for the full amount.
  const sumOf = (key: 'matrahMinor' | 'kdvMinor') =>
    parts.reduce<number | null>((sum, part) => {
      const minor = withReturnSign(inLira(fatura, part[key]), iade);
      return sum === null || minor === null ? null : sum + minor;
    }, 0);
  const [matrahMinor, kdvMinor] = [sumOf('matrahMinor'), sumOf('kdvMinor')];
  // The sum of no parts is 0, not null, so the length has to be tested too; otherwise each
  // unmatched invoice would give a row of zeros.
  if (!parts.length || matrahMinor === null) return null;
  // satirOlustur judges by the VAT of the whole invoice; here the VAT of the chosen parts may be
  // lacking, so the mark is worked out anew.
  const dogrulanmali = fatura.dogrulanmali || kdvMinor === null;
  // The withholding is cleared because satirOlustur would put that of the whole invoice beside the
  // base of a part.
  return satirOlustur(invoice, {
    matrahMinor,
    kdvMinor,
    dogrulanmali,
    tevkifatMinor: null,
    istisnaKodu: firstCode(parts),
  });
}

/**
 * Sorts the sales in one pass into rows and counters, then words the counters as reasons. With
 * rows it ends in invoiceList, without any in missingList, which names the cause.
 */
export function* satisListesi(
  sales: YonOzeti,
  {
    tur,
    donem,
    rates,
    differences,
    unnamed: { iadeMinor, indirimMinor },
  }: {
    tur: KdvIadeTuru;
    donem: string;
    rates: ReducedRates;
    differences: readonly TutarFarki[];
    unnamed: UnnamedDeductions;
  },
): Steps<IadeListesi> {
  const rule = SATIS_SECIM_KURALLARI.value[tur];
  const kaynakOzeti = sourceSummary(sales);
  const rows: IadeListeSatiri[] = [];
  // True for kinds chosen by exemption code and not by type, such as diplomatik. An Excel invoice
  // with VAT can't be wholly exempt, so it counts among the others instead of asking for its XML.
  // For ihracKayitli this is false, since such invoices may show VAT.
  const isExempt = Boolean(rule.istisnaKodlari) && !rule.tipler;
  let [excel, others, later, undated, cameBack] = [0, 0, 0, 0, 0];
  yield* forEachInSteps(sales.hazir, (invoice) => {
    // The rule needs types, codes or rates of the XML, so an invoice known only from Excel never
    // becomes a row.
    const row = invoice.fatura.kaynak === 'xml' && satisSec(invoice, rule, rates);
    // Tested before the row is added: the rule fits, but goods that haven't left the country keep
    // the invoice out of this period's list.
    if (row && invoice.fatura.cikmadi) later++;
    else if (row) {
      rows.push(row);
      // An undated export stays in the list and is only counted. The same invoice may count in
      // cameBack as well.
      if (tur === 'ihracat' && !invoice.fatura.cikisGunu) undated++;
      if (invoice.fatura.geriGeldi) cameBack++;
    } else if (invoice.fatura.kaynak === 'xml' || (isExempt && invoice.fatura.kdvMinor)) others++;
    else excel++;
  });
  // Built after the pass, when the counters and rows are final. The order here is the order of the
  // sentences that the reader sees.
  const reasons = [
    excel &&
      `${formatInteger(excel)} fatura yalnız Excel listesinde olduğu için (tipi ve istisna kodu bilinmiyor) listeye alınamadı; XML’lerini yükleyin.`,
    later &&
      `${formatInteger(later)} ihracat faturasının malı dönem içinde çıkmamış (dönemin defterinde satışı yok); çıktığı ayın dosyasına girer, bu listeye alınmadı.`,
    undated &&
      `${formatInteger(undated)} ihracat faturasının numarası defterde bulunamadığı için fatura tarihi esas alındı; dönemi gümrük beyannamesinin kapanma tarihi belirler.`,
    cameBack &&
      `${formatInteger(cameBack)} ihracat faturasının malından geri gelen var (610 hesabı) ve listeden düşülmedi; iadenin geri gelen mala düşen payını çıkarın (KDV Genel Uygulama Tebliği II/A-1.1.3).`,
    iadeMinor &&
      `Dönemde 610 hesabına KDV’siz yazılan ${formatMoneyMinor(iadeMinor)} satış iadesinin hangi faturaya ait olduğu defterden anlaşılamadı ve listeden düşülmedi; ihraç edilen mal geri geldiyse iadenin ona düşen payını çıkarın (KDV Genel Uygulama Tebliği II/A-1.1.3).`,
    indirimMinor &&
      `Dönemde 611 ve 612 hesaplarına KDV’siz yazılan ${formatMoneyMinor(indirimMinor)} indirimin hangi faturaya ait olduğu defterden anlaşılamadı ve listeden düşülmedi; bir ihracatın bedeli düştüyse indirimi iade edilebilecek azami verginin hesabında dikkate alın (KDV Genel Uygulama Tebliği IV/A-5).`,
    others && `${formatInteger(others)} satış faturası bu iade türünün kuralına uymadığı için alınmadı.`,
    ...shortcomings(sales, rows),
    rows.some(({ iade }) => iade) && IADE_YONU_KURALI,
    tutarFarkiNotu(differences),
  ];
  if (rows.length)
    return yield* invoiceList('satis', rows, { kaynakOzeti, reasons, withWithholding: rule.tevkifat });
  // Without rates this rule can't choose anything, so the empty list says nothing about the sales.
  // The reader is sent to the parameters, and the other reasons are left out.
  if (rule.indirimliOran && !rates)
    return missingList(
      'satis',
      'İndirimli KDV oranları yasal parametrelerde olmadığı için satışlar seçilemedi.',
      'Oranları Parametreler ekranında tanımlayın.',
      kaynakOzeti,
    );
  const none = `${formatMonthOrYear(donem)} döneminde bu iade türüne giren satış faturası bulunamadı.`;
  // The reasons follow the sentence that nothing was found, so invoices that still wait for their
  // XML are named here too.
  return missingList('satis', joinedReasons([none, ...reasons]) ?? none, XML_YUKLE, kaynakOzeti);
}
