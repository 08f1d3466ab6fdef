/*
 * Builds the lists of purchases, incurred VAT, customs declarations and returns for a refund
 * package. Purchases and returns come from the invoice pool: their invoices become rows through
 * rowsOf, and invoiceList joins these with the reasons for doubt. Both are generators and have to
 * be driven with yield*. The incurred VAT is taken over from the refund analysis, and the customs
 * list has a fixed text.
 */
import type { Steps } from '../../data/steps.ts';
import { figure } from '../../money/figure.ts';
import { formatMonthOrYear } from '../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { toFigureDto } from '../../wire/figure-dto.ts';
import { mayBeRestOfVat } from '../mutabakat/list-doubts.ts';
import { alisKapsamNotu, IADE_YONU_KURALI, XML_YUKLE } from './definitions.ts';
import { hazirla, type IadeFaturasi, type IadeHavuzu, type TutarFarki, type YonOzeti } from './pool.ts';
import {
  type IadeListesi,
  invoiceList,
  joinedReasons,
  missingList,
  missingMoney,
  rowsOf,
  shortcomings,
  sourceSummary,
  tutarFarkiNotu,
} from './rows.ts';

/** The buyer deducts what he withheld, too, once he has declared it: a list without it asks back too little. */
function restOfVatNote(listed: readonly IadeFaturasi[]): string | null {
  // Returns are left out of the test. The first hit serves as the example and the rest are
  // counted, so three hits give one named invoice and the number 3.
  const [first, ...others] = listed.filter((invoice) => !invoice.iade && mayBeRestOfVat(invoice));
  return first
    ? `${formatInteger(others.length + 1)} faturanın Excel listesindeki KDV’si hiçbir KDV oranına uymuyor (ör. ${first.belgeNo}: ${formatMoneyMinor(first.kdvMinor ?? 0)}); tevkif edilen kısım eksik olabilir. XML faturasını ya da KDV’nin tamamını içeren listeyi yükleyin.`
    : null;
}

/** Always to be verified: purchases that are kept outside the program aren't in it. */
export function* alisListesi(
  purchases: YonOzeti,
  donem: string,
  differences: readonly TutarFarki[],
): Steps<IadeListesi> {
  const kaynakOzeti = sourceSummary(purchases);
  // The test is on faturalar, not hazir: a period whose invoices all lack a rate or a base still
  // goes on to the reasons below.
  if (!purchases.faturalar.length)
    return missingList(
      'indirilecek',
      `${formatMonthOrYear(donem)} döneminde kayıtlı alış faturası bulunamadı.`,
      XML_YUKLE,
      kaynakOzeti,
    );
  const rows = yield* rowsOf(purchases);
  // The doubt about withheld VAT concerns amounts read from an Excel list, so XML invoices stay
  // out.
  const listed = purchases.faturalar.filter(({ kaynak }) => kaynak === 'excel');
  // Counted among the invoices with a base in lira. A count of 0 makes the entry in reasons falsy,
  // like the other entries that don't apply.
  const deferred = purchases.hazir.filter(({ fatura }) => fatura.satisTuru === 'ihracKayitli').length;
  const reasons = [
    alisKapsamNotu(listed.length > 0),
    restOfVatNote(listed),
    deferred &&
      `${formatInteger(deferred)} fatura ihraç kayıtlıdır: KDV’si hesaplanmış ama ödenmemiştir, indirilemez (KDVK md. 11/1-c).`,
    ...shortcomings(purchases, rows),
    rows.some(({ iade }) => iade) && IADE_YONU_KURALI,
    tutarFarkiNotu(differences),
  ];
  return yield* invoiceList('indirilecek', rows, { kaynakOzeti, reasons });
}

/** What the package takes from the refund analysis. */
export interface IadeAnalizOzeti {
  /**
   * The entry with the key yuklenilenKdv supplies the total of the list; without it the total is
   * unknown.
   */
  kalemler: IadeListesi['kalemler'];
  /** It used a legal parameter that nobody has approved. */
  dogrulanmali: boolean;
  /**
   * In kuruş; analysisWarnings holds it against the base of the sales list.
   */
  islemBedeliMinor: number;
  /**
   * Null skips the comparison with the withheld VAT of the sales list.
   */
  tevkifEdilenKdvMinor: number | null;
  /**
   * Null skips the comparison with the VAT of the purchase list.
   */
  dogrudanYuklenilenMinor: number | null;
}

const ANALYSIS = 'KDV iade analizi';
const NOT_COMPUTED = 'Analizde yüklenilen KDV hesaplanamadı.';
const UNAPPROVED =
  'Analizde kullanılan yasal parametrelerden en az biri henüz onaylanmadı; Parametreler ekranında onaylayın.';

/**
 * There are three outcomes: without an analysis a missing list with no items, with an unknown
 * total a missing list that still shows the items, and with a known total a list that is hazir or
 * dogrulanmali.
 */
export function yuklenilenListesi(analysis: IadeAnalizOzeti | null): IadeListesi {
  if (!analysis)
    return missingList(
      'yuklenilen',
      'KDV iade analizi girdisi bulunmadığı ya da geçerli olmadığı için yüklenilen KDV hesap tablosu hazırlanamadı.',
      'KDV iade analizi formundaki zorunlu alanları (işlem bedeli, doğrudan yüklenilen KDV, hesaplanan ve indirilecek KDV) doldurun; paket yüklenilen KDV dökümünü o girdilerden alır. Rapor Merkezi’nden alınan raporda bu tablo hep eksiktir; ekrandaki Excel / PDF / Word düğmelerini kullanın.',
      ANALYSIS,
    );
  const { kalemler, dogrulanmali } = analysis;
  const kdv = kalemler.find(({ key }) => key === 'yuklenilenKdv')?.figure ?? missingMoney(NOT_COMPUTED);
  // Starts as a missing list and overwrites what is known, so the spread has to come first. The
  // count is that of the items: four kalemler give 4 adet.
  const list = {
    ...missingList(
      'yuklenilen',
      kdv.note ?? NOT_COMPUTED,
      'Genel gider ve ATİK KDV paylaştırılacaksa dönemin toplam teslim ve hizmet bedelini analiz formuna yazın.',
      ANALYSIS,
    ),
    kalemler,
    kdv,
    kayitSayisi: toFigureDto(figure(kalemler.length, [], { unit: 'adet' })),
    matrah: missingMoney('Yüklenilen KDV listesinde matrah yoktur.'),
  };
  if (kdv.value === null) return list;
  // The figure's note counts as a reason only while its status is kismi; on a complete total it
  // doesn't lower the state.
  const neden = joinedReasons([
    kdv.status === 'kismi' ? (kdv.note ?? null) : null,
    dogrulanmali && UNAPPROVED,
  ]);
  // Replaces the missing state, and clears the advice that went with it.
  return {
    ...list,
    durum: neden ? 'dogrulanmali' : 'hazir',
    neden,
    nasilTamamlanir: null,
  };
}

/**
 * The result doesn't depend on the period, so hazirlaIadeDosyasi ignores this list when it decides
 * whether the package is eksik.
 */
export const gumrukListesi = (): IadeListesi =>
  missingList(
    'gumruk',
    'Programda gümrük çıkış beyannamesi (GÇB) kaydı bulunmadığı için bu liste hazırlanamadı.',
    'Dönemin gümrük çıkış beyannamelerinin listesini gümrük idaresinden ya da gümrük müşavirinizden alın ve iade dosyasına kendiniz ekleyin; beyanname numaralarını satış faturalarındaki ihracat kayıtlarıyla karşılaştırın.',
    'Program dışı belge',
  );

/** None for a period without returns. */
export function* iadeListesi(pool: IadeHavuzu): Steps<IadeListesi | null> {
  // Selects by iade alone, whichever side a return counts on, so these invoices also belong to the
  // sales or the purchase selection made by ozetle.
  const returns = yield* hazirla(pool, ({ iade }) => iade);
  if (!returns.faturalar.length) return null;
  const rows = yield* rowsOf(returns);
  // Whatever isn't satistanIade is counted as a purchase return: 5 rows with 2 sales returns leave
  // 3.
  const ofSales = rows.filter(({ iadeYonu }) => iadeYonu === 'satistanIade').length;
  const [sales, purchases] = [ofSales, rows.length - ofSales].map((count) => formatInteger(count));
  // The two counts don't overlap, because hazirla takes kursuz as the remainder: of 10 returns
  // with 7 ready and 2 without a base, 1 lacks a rate, and 3 are left out.
  const leftOut = returns.kursuz + returns.matrahsiz;
  return yield* invoiceList('iade', rows, {
    kaynakOzeti: `Satıştan iade ${sales} · alıştan iade ${purchases}`,
    reasons: [
      `${sales} satıştan iade (müşterinin bize kestiği; satış listesine eksi kalem, muavin 191 borcunda), ${purchases} alıştan iade (bizim kestiğimiz; indirilecek KDV listesine eksi kalem, muavin 191 alacağında).`,
      IADE_YONU_KURALI,
      'Alıştan iadelerin 191 alacağı dönem sonu virmanlarıyla karıştığı için muavin karşılaştırmasına katılmaz; satıştan iadelerin KDV’si karşılaştırmada 191 borcu tarafında sayılır.',
      leftOut && `${formatInteger(leftOut)} iade faturası kur ya da matrah eksikliğinden listeye alınamadı.`,
    ],
  });
}
