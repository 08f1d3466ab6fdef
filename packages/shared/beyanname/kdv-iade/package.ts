/*
 * Puts the whole refund package together from invoices, account 191 and the refund analysis.
 * hazirlaIadeDosyasi pools the invoices of the period once, and the invoice lists, the ledger
 * comparison and the closing note all draw on that pool. The finished sales and purchase lists are
 * then compared with the analysis, and the ledger with the received invoices; differences above
 * the tolerance become warnings. Inputs carry amounts as kuruş, while figures hold decimal lira,
 * so differenceOf converts before it subtracts.
 */
import type { IadeDosyasiDto } from '../../contracts/beyanname/kdv-iade-dosya.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { D } from '../../money/decimal.ts';
import { figure } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatInteger, formatMoney, formatMoneyMinor } from '../../text/display.ts';
import { KDV_IADE_TURU_TANIMLARI, type KdvIadeTuru, yuklenileneBagli } from '../../vergi/kdv/refund-kinds.ts';
import { iadeSuresiMetni } from '../../vergi/kdv/refund-term.ts';
import { type FigureDto, toFigureDto } from '../../wire/figure-dto.ts';
import { numaraKatla } from '../efatura/merge.ts';
import { KDV_IADE_DOSYA_TOLERANS } from './definitions.ts';
import { alisListesi, gumrukListesi, type IadeAnalizOzeti, iadeListesi, yuklenilenListesi } from './lists.ts';
import {
  havuzOlustur,
  type IadeFaturasi,
  type IadeHavuzu,
  iadeDonemAraligi,
  inLira,
  ozetle,
  sayilanKdv,
} from './pool.ts';
import { type IadeListesi, missingMoney, totalOf } from './rows.ts';
import { type ReducedRates, SATIS_SECIM_KURALLARI, satisListesi, type UnnamedDeductions } from './sales.ts';

/**
 * One debit on account 191, which papersApart matches to a received invoice by its number.
 */
export interface BookedPaper {
  /** None where the books don't tell. */
  no: string | null;
  gun: string;
  minor: number;
}

/** The movements of account 191 in the period. */
export type MuavinToplami =
  | {
      durum: 'var';
      /**
       * Includes devirMinor, which ledgerComparison subtracts before it compares.
       */
      borcMinor: number;
      alacakMinor: number;
      /** Of the debit, what months before carried on. */
      devirMinor: number;
      /**
       * Goes into the source reference and into the explanation, where a full stop is added; it
       * should come without one.
       */
      kaynak: string;
      not: string | null;
      /** What each paper was debited with. */
      belgeler: readonly BookedPaper[];
    }
  | { durum: 'eksik'; neden: string };

/** The package with all rows of its lists. */
export type IadeDosyasi = Omit<IadeDosyasiDto, 'companyId' | 'listeler'> & { listeler: IadeListesi[] };

/**
 * The invoices may reach beyond the period and contain the same one twice, since havuzOlustur
 * filters by date and merges the sources.
 */
export interface IadeDosyasiGirdisi {
  tur: KdvIadeTuru;
  /**
   * A hyphen marks a month: 2023-02 runs from 2023-02-01 to 2023-02-28, while 2023 runs from
   * 2023-01-01 to 2023-12-31.
   */
  donem: string;
  faturalar: readonly IadeFaturasi[];
  sahipsiz: UnnamedDeductions;
  /** How many stored e-invoices are left out, since a list has them as cancelled. */
  iptaller: number;
  indirimliOranlar: ReducedRates;
  muavin: MuavinToplami;
  /**
   * Null leaves out the warnings about the analysis, and makes the incurred VAT list, where the
   * kind needs one, a missing list.
   */
  analiz: IadeAnalizOzeti | null;
}

const WITH_CUSTOMS: readonly KdvIadeTuru[] = ['ihracat', 'ihracKayitli'];
/** Of a kind's documents, those that the package's own lists stand for. */
const PREPARED_HERE = /KDV listesi|faturalar\S* listesi/;
/**
 * Converted to lira, because it is compared with figure values.
 */
const TOLERANCE = minorToDecimal(KDV_IADE_DOSYA_TOLERANS.value.kurus);

/**
 * An unknown total stays as it is, with its note. Otherwise only the value changes, so a partial
 * total gives a partial difference: 1200 lira less 115000 kuruş is 50.
 */
const differenceOf = (total: FigureDto, minor: number): FigureDto =>
  total.value === null ? total : { ...total, value: D(total.value).minus(minorToDecimal(minor)).toFixed() };
/**
 * A difference equal to the tolerance doesn't matter yet. An unknown one doesn't either, so
 * callers must test for null themselves where that has to be told.
 */
const matters = ({ value }: FigureDto) => value !== null && D(value).abs().gt(TOLERANCE);

/**
 * Up to six papers on both sides together are named; with seven there is no explanation at all.
 */
const MOST_NAMED = 6;

/** Which papers the invoices and the books don't share, where these explain the whole difference: most came late. */
function papersApart(
  received: readonly { belgeNo: string; tarih: string; minor: number | null }[],
  booked: readonly BookedPaper[],
  fark: FigureDto,
): string | null {
  // Numbers are folded on both sides before they are matched, so the sets and the lookups below
  // must use the same function.
  const invoiced = new Set(received.map(({ belgeNo }) => numaraKatla(belgeNo)));
  const inBooks = new Set(booked.flatMap(({ no }) => (no ? numaraKatla(no) : [])));
  const notBooked = received.filter(({ belgeNo }) => !inBooks.has(numaraKatla(belgeNo)));
  // A booking without a number can't be matched and so counts as not invoiced.
  const notInvoiced = booked.filter(({ no }) => !no || !invoiced.has(numaraKatla(no)));
  // An unknown amount would count as 0 here, which is why ledgerComparison calls this only when no
  // VAT is lacking.
  const sum = (all: readonly { minor: number | null }[]) =>
    all.reduce((total, { minor }) => total + (minor ?? 0), 0);
  // The difference is invoices less books, so unbooked invoices raise it and bookings without an
  // invoice lower it. With 200 unbooked and 50 not invoiced it must be 150, within the tolerance.
  // Where a shared paper has different amounts on the two sides the sum fails, and nothing is
  // claimed.
  const isWhole = D(fark.value ?? 0)
    .minus(minorToDecimal(sum(notBooked) - sum(notInvoiced)))
    .abs()
    .lte(TOLERANCE);
  // Books without the invoices' numbers prove nothing.
  const shared = received.length - notBooked.length;
  // At least half of the invoices must be found in the books: with 10 received, 5 unbooked pass
  // and 6 don't.
  const isNumbered = shared > 0 && shared >= notBooked.length;
  if (!isWhole || !isNumbered || notBooked.length + notInvoiced.length > MOST_NAMED) return null;
  const named = (no: string | null, day: string, minor: number | null) =>
    `${no ?? 'numarasız kayıt'} (${formatDateTR(day)}, ${formatMoneyMinor(minor)})`;
  return [
    notBooked.length &&
      `Faturası bu dönemin olup 191’e bu dönemde yazılmayan: ${notBooked.map(({ belgeNo, tarih, minor }) => named(belgeNo, tarih, minor)).join(', ')}.`,
    notInvoiced.length &&
      `191’e bu dönemde yazılıp listede olmayan: ${notInvoiced.map(({ no, gun, minor }) => named(no, gun, minor)).join(', ')}.`,
    'KDV, faturanın deftere yazıldığı dönemde indirilir (KDVK md. 29/3).',
  ]
    .filter(Boolean)
    .join(' ');
}

/** 191 is debited with every invoice that the company received, its customers' returns too. */
function* ledgerComparison(
  { faturalar }: IadeHavuzu,
  ledger: MuavinToplami,
): Steps<IadeDosyasi['muavinKarsilastirma']> {
  const received: { belgeNo: string; tarih: string; minor: number | null }[] = [];
  yield* forEachInSteps(faturalar, (invoice) => {
    // Takes the direction of the document, not etkinYon: a customer's return is a received paper
    // and belongs to the 191 debit, though it counts on the sales side in the lists.
    if (invoice.yon !== 'alis') return;
    const minor = inLira(invoice, sayilanKdv(invoice).kdvMinor);
    // The sign is dropped, because a return is debited with a positive amount too. The test before
    // it keeps null as null, where Math.abs would turn it into 0.
    received.push({ belgeNo: invoice.belgeNo, tarih: invoice.tarih, minor: minor && Math.abs(minor) });
  });
  const vat = received.map(({ minor }) => minor);
  const listeKdv = vat.length
    ? totalOf(vat, [src('hesap', 'indirilecek', `${formatInteger(vat.length)} gelen fatura`)], 'KDV')
    : missingMoney('Dönemde kayıtlı alış faturası yok.');
  // Without a ledger the invoice total is still shown; only the two figures that depend on the
  // books are unknown.
  if (ledger.durum === 'eksik') {
    const unknown = missingMoney(ledger.neden);
    return { durum: 'eksik', listeKdv, muavin191: unknown, fark: unknown, aciklama: ledger.neden };
  }
  // VAT carried on from earlier months has no invoice in this period. A debit of 150000 with 20000
  // carried leaves 130000 to compare.
  const booked = ledger.borcMinor - ledger.devirMinor;
  const fark = differenceOf(listeKdv, booked);
  const carried =
    ledger.devirMinor > 0 &&
    `190’dan 191’e aktarılan ${formatMoneyMinor(ledger.devirMinor)} devreden KDV sayılmadı.`;
  const lacking = vat.filter((minor) => minor === null).length;
  const gap =
    lacking > 0 &&
    `${formatInteger(lacking)} gelen faturanın KDV’si bilinmiyor; faturaların toplamı bu kadar eksiktir.`;
  // Equal sums prove nothing while some VAT is unknown, so a lacking amount rules out the good
  // verdict.
  const verdict = matters(fark)
    ? 'Gelen faturaların KDV’si ile 191’in borç hareketi farklı; ithalatta ve yurt dışı hizmetlerde ödenen KDV, programda olmayan başka belgeler, başka ayda indirilen faturalar ya da 190’dan aktarım buna yol açabilir.'
    : lacking
      ? 'Bilinen KDV 191’in borç hareketine eşit olsa da uyum söylenemez.'
      : 'Gelen faturaların KDV’si 191’in borç hareketiyle uyumlu.';
  // The order of the tests counts: a difference above the tolerance gives fark even when some VAT
  // is lacking, and uyumlu needs both a known difference and no lacking amount.
  return {
    durum: matters(fark) ? 'fark' : fark.value === null || lacking ? 'eksik' : 'uyumlu',
    listeKdv,
    muavin191: toFigureDto(
      figure(minorToDecimal(booked), [src('hesap', '191', ledger.kaynak)], { unit: 'para' }),
    ),
    fark,
    aciklama: [
      gap,
      fark.value === null ? listeKdv.note : verdict,
      matters(fark) && !lacking && papersApart(received, ledger.belgeler, fark),
      carried,
      `Muavin: ${ledger.kaynak}.`,
      ledger.not,
    ]
      .filter(Boolean)
      .join(' '),
  };
}

/** Where the lists and what was typed into the analysis disagree. */
function analysisWarnings(
  sales: IadeListesi,
  purchases: IadeListesi,
  analysis: IadeAnalizOzeti,
): IadeDosyasi['uyarilar'] {
  const { islemBedeliMinor, tevkifEdilenKdvMinor, dogrudanYuklenilenMinor } = analysis;
  // Builds the warning whether or not it is needed; the filter at the end drops those with an
  // unknown or tolerable difference. The difference is the list's total less the typed amount.
  const against = (kod: string, what: string, total: FigureDto, typed: string, minor: number) => ({
    kod,
    ileti: `${what} (${formatMoney(total.value)}), analizdeki ${typed} (${formatMoneyMinor(minor)}) ile uyuşmuyor.${total.status === 'kismi' ? ` ${total.note}` : ''}`,
    fark: differenceOf(total, minor),
  });
  const incurred =
    dogrudanYuklenilenMinor !== null &&
    against(
      'YUKLENILEN',
      'İndirilecek KDV listesinin toplamı',
      purchases.kdv,
      'doğrudan yüklenilen KDV',
      dogrudanYuklenilenMinor,
    );
  // Incurred VAT is reported only when the purchase list falls short: 900 listed against 1000
  // typed warns, 1100 against 1000 doesn't, as not every purchase has to belong to the refund. An
  // unknown difference becomes 0 in Number and drops out as well.
  return [
    against('ISLEM_BEDELI', 'Satış listesinin matrahı', sales.matrah, 'işlem bedeli', islemBedeliMinor),
    ...(sales.tevkifat && tevkifEdilenKdvMinor !== null
      ? [
          against(
            'TEVKIFAT',
            'Satış listesinin tevkifatı',
            sales.tevkifat,
            'tevkif edilen KDV',
            tevkifEdilenKdvMinor,
          ),
        ]
      : []),
    ...(incurred && Number(incurred.fark.value) < 0
      ? [
          {
            ...incurred,
            ileti: `${incurred.ileti} Yüklenilen KDV önceki dönemlerin alışlarından geliyorsa o dönemlerin listeleri de gerekir.`,
          },
        ]
      : []),
  ].filter(({ fark }) => matters(fark));
}

export function* hazirlaIadeDosyasi({
  tur,
  donem,
  faturalar,
  sahipsiz,
  iptaller,
  indirimliOranlar,
  muavin,
  analiz,
}: IadeDosyasiGirdisi): Steps<IadeDosyasi> {
  const kind = KDV_IADE_TURU_TANIMLARI.value[tur];
  const { ad, dayanak, belgeler } = kind;
  const days = iadeDonemAraligi(donem);
  // Has to come first, as both ozetle calls, the returns, the comparison and the note read this
  // pool.
  const pool = yield* havuzOlustur(faturalar, days);
  yield;
  // Differences carry the side from etkinYon, the same by which ozetle splits the invoices, so
  // each group fits its list. A side without differences has no group, hence the empty defaults.
  const { alis = [], satis = [] } = Object.groupBy(pool.tutarFarklari, ({ yon }) => yon);
  const purchases = yield* alisListesi(yield* ozetle(pool, 'alis'), donem, alis);
  const sales = yield* satisListesi(yield* ozetle(pool, 'satis'), {
    tur,
    donem,
    rates: indirimliOranlar,
    differences: satis,
    unnamed: sahipsiz,
  });
  // This order is also that of the index and of the report's sections. A null stands for a list
  // that the kind or the period doesn't need.
  const listeler = [
    purchases,
    sales,
    yuklenileneBagli(kind) ? yuklenilenListesi(analiz) : null,
    yield* iadeListesi(pool),
    WITH_CUSTOMS.includes(tur) ? gumrukListesi() : null,
  ].filter((list) => list !== null);
  const count = (wanted: IadeListesi['durum']) => listeler.filter(({ durum }) => durum === wanted).length;
  yield;
  const comparison = yield* ledgerComparison(pool, muavin);
  // Of a pair known from both sources the pool keeps the XML, so the remaining invoices are those
  // found only in an Excel list.
  const xml = pool.faturalar.filter(({ kaynak }) => kaynak === 'xml').length;
  const term = iadeSuresiMetni({ tur, donem });
  const repeated = pool.mukerrerler.length
    ? ` Listelerde yinelenen ${formatInteger(pool.mukerrerler.length)} fatura bir kez sayıldı.`
    : '';
  // These invoices are just counted for the note; nothing is removed from the pool here.
  const cancelled = iptaller
    ? ` Fatura listelerinde iptal görünen ${formatInteger(iptaller)} XML faturası alınmadı.`
    : '';
  // The package is never hazir as a whole. In the index the sales list shows its base, the customs
  // list no total and the others their VAT. The tebligBolumu is the last part of the legal basis:
  // "A; B" gives "B", and a text without the separator is taken whole.
  return {
    tur,
    turAdi: ad,
    dayanak,
    donem,
    ...days,
    listeler,
    muavinKarsilastirma: comparison,
    tebligBolumu: dayanak.split('; ').at(-1) ?? dayanak,
    // The customs list never comes from here; the purchase list is always to be verified.
    durum: listeler.some(({ kod, durum }) => durum === 'eksik' && kod !== 'gumruk')
      ? 'eksik'
      : 'dogrulanmali',
    sayilar: { hazir: count('hazir'), dogrulanmali: count('dogrulanmali'), eksik: count('eksik') },
    uyarilar: [
      ...(analiz ? analysisWarnings(sales, purchases, analiz) : []),
      ...(comparison.durum === 'fark'
        ? [
            {
              kod: 'MUAVIN_191',
              ileti: 'Faturaların KDV’si muavindeki 191 borcuyla uyuşmuyor.',
              fark: comparison.fark,
            },
          ]
        : []),
    ],
    belgeDizini: listeler.map(({ kod, ad: name, durum, kayitSayisi, matrah, kdv }) => ({
      kod,
      ad: name,
      durum,
      kayitSayisi,
      toplam: kod === 'gumruk' ? null : kod === 'satis' ? matrah : kdv,
    })),
    programDisiBelgeler: belgeler.filter((name) => !PREPARED_HERE.test(name)),
    satisKurali: SATIS_SECIM_KURALLARI.value[tur].aciklama,
    yuklemeNotu: `Dönemde ${formatInteger(xml)} XML faturası ve yalnız Excel listesinde olan ${formatInteger(pool.faturalar.length - xml)} fatura var.${repeated}${cancelled} Listeler vergi dairesinin yükleme şablonunda değildir.${term ? ` ${term}` : ''}`,
  };
}
