// The suggested entries of a dividend and of a bond. The analyses know no dates, so the entries have none.
import type { Decimal } from '../../money/decimal.ts';
import { eksikTutar, farkTutar, type JournalAmount, missingOrPositive } from '../../vergi/yevmiye/amounts.ts';
import {
  alacak,
  borc,
  borcAlacak,
  buildJournal,
  type JournalEntryDefinition,
} from '../../vergi/yevmiye/build.ts';
import { chosen } from '../../vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '../../vergi/yevmiye/proposal.ts';
import { JOURNAL_BASIS } from '../../vergi/yevmiye/texts.ts';
import type { BondResult } from '../yatirim/degerleme/bond.ts';
import { paraFigure, paraTutari } from './currency-amounts.ts';

/**
 * The reason given for each missing amount in the dividend entries.
 */
const PER_SHARE_ONLY =
  'temettü analizi hisse başına yapılır; dağıtılacak toplam kâr payı ve stopaj oranı bu hesapta bulunmuyor';

/** An outline without amounts, whatever the analysis found. */
export function temettuYevmiyesi(): JournalEntryProposal[] {
  const gross = eksikTutar('Dağıtılacak toplam kâr payı', PER_SHARE_ONLY);
  const withheld = eksikTutar('Kâr payı stopajı', PER_SHARE_ONLY);
  const net = eksikTutar('Ortaklara ödenecek net kâr payı', PER_SHARE_ONLY);
  const common = { date: null, basis: JOURNAL_BASIS.temettu };
  return buildJournal([
    {
      ...common,
      key: 'temettu-karar',
      title: 'Kâr dağıtım kararı',
      description:
        'Genel kurulun kâr dağıtım kararıyla dağıtılacak kâr payı ortaklara borç olarak kaydedildi.',
      assumptions: [
        'Toplam kâr payı = hisse başına temettü × pay sayısı; stopaj oranı Parametreler defterindeki güncel orandır.',
        'Dağıtım cari yıl kârından yapılıyorsa 590 Dönem Net Kârı, geçmiş yıl kârından yapılıyorsa 570 hesabı borçlandırılır.',
      ],
      // The distribution is owed in two parts, the net to the shareholders and the tax withheld,
      // so the gross must be the sum of both: 1,000 = 850 + 150 at a rate of 15 percent, for
      // example.
      lines: () => [borc('570', gross), alacak('331', net), alacak('360', withheld)],
    },
    {
      ...common,
      key: 'temettu-odeme',
      title: 'Kâr payı ödemesi',
      description: 'Net kâr payı ortaklara ödendi.',
      // Pays off exactly the net that the decision entry credited to 331; the withheld tax stays
      // on 360.
      lines: () => borcAlacak('331', '102', net),
    },
  ]);
}

/**
 * Shared by all the bond entries; the null date leaves the day to whoever books them.
 */
const BOND = { date: null, basis: JOURNAL_BASIS.tahvil };

/** The interest that had accrued when the bond was bought is part of its price: the first coupon pays it back (VUK md. 279). */
function couponEntries(
  { rows }: BondResult,
  currency: string,
  bought: JournalAmount,
): JournalEntryDefinition[] {
  // Only the first coupon is booked, as it is the one that contains interest paid for at purchase.
  // With no rows the amount is missing for the reason given.
  const coupon = paraTutari(currency, 'Kupon tutarı', rows[0]?.coupon, 'kupon akışı hesaplanamadı');
  // With a coupon of 50 and 20 of interest already paid for, 30 is earned.
  const earned = farkTutar('Alıştan kupona kadar işleyen faiz', coupon, bought);
  // Always a missing amount: its reason carries the formula by which the reader can work it out.
  const untilClosing = eksikTutar(
    'Alıştan dönem sonuna kadar işleyen faiz',
    'dönem sonu bu hesapta bilinmiyor; kupon × alıştan dönem sonuna kadar geçen gün ÷ kupon döneminin günü',
  );
  // An unknown accrued interest is treated like a positive one, so the fuller entry is kept and
  // shows what is missing. The plain form is used when the interest is known not to be positive.
  const hasBought = missingOrPositive(bought);
  const collection: JournalEntryDefinition = {
    ...BOND,
    key: 'tahvil-kupon',
    title: 'Kupon tahsili',
    description: hasBought
      ? 'İlk kupon tahsil edildi; alışta bedeli ödenen işlemiş faiz menkul kıymetin maliyetinden düşüldü.'
      : 'Kupon faizi tahsil edildi.',
    assumptions: [
      hasBought
        ? 'Sonraki kuponların tamamı faiz geliridir (642); önceki dönem sonunda 181 hesabına alınan tahakkuk kupon kaydında kapatılır.'
        : 'Her kupon döneminde aynı kayıt yapılır; önceki dönem sonunda 181 hesabına alınan tahakkuk bu kayıtta kapatılır.',
    ],
    ...(hasBought && { choices: ['menkulKiymetHesabi'] }),
    // Of a coupon of 50, the 20 paid at purchase comes off the cost of the security and 30 is
    // income. When nothing was paid for, the whole coupon is income and no account needs choosing.
    lines: (selections) =>
      hasBought
        ? [
            borc('102', coupon),
            alacak(chosen(selections, 'menkulKiymetHesabi'), bought),
            alacak('642', earned),
          ]
        : borcAlacak('102', '642', coupon),
  };
  const accrual: JournalEntryDefinition = {
    ...BOND,
    key: 'tahvil-tahakkuk',
    title: 'Dönem sonu faiz tahakkuku',
    description: 'Alıştan dönem sonuna kadar işleyen faiz gelir tahakkuku olarak kaydedildi.',
    assumptions: [
      'Yalnız alıştan sonra işleyen faiz gelirdir (VUK md. 279); alışta bedeli ödenen işlemiş faiz tahakkuk ettirilmez.',
    ],
    lines: () => borcAlacak('181', '642', untilClosing),
  };
  // The accrual entry deals with the stretch from purchase to closing, so it is offered only when
  // the bond was, or may have been, bought between two coupons.
  return hasBought ? [collection, accrual] : [collection];
}

/**
 * Follows a bond from purchase through its first coupon to redemption. The three steps share
 * `purchase`, `bought` and `cost`, so that the security account ends at zero: 1,020 in at
 * purchase, 20 out with the coupon, 1,000 out at redemption.
 */
export function tahvilYevmiyesi(
  result: BondResult,
  { currency, faceValue }: { currency: string; faceValue: Decimal },
): JournalEntryProposal[] {
  // A failed analysis has no price to book.
  if (result.errors.length) return [];
  const hasCoupons = result.kind === 'kuponlu';
  const purchase = paraFigure(currency, result.dirtyPrice, 'Alış bedeli (kirli fiyat)');
  const nominal = paraTutari(currency, 'Nominal değer', faceValue);
  const bought = paraFigure(currency, result.accruedInterest, 'Alışta ödenen işlemiş faiz');
  // The accrued interest leaves the cost with the first coupon, so redemption must remove only the
  // rest: 1,020 − 20 = 1,000. Without coupons nothing is taken out in between and the full price
  // remains.
  const cost = hasCoupons ? farkTutar('İşlemiş faizsiz alış bedeli', purchase, bought) : purchase;
  const difference = farkTutar('Nominal değer ile alış bedeli farkı', nominal, cost);
  // A negative difference is turned round to give a positive loss: nominal 1,000 against cost
  // 1,030 is a debit of 30. A missing difference is not below zero and therefore stays on the
  // income line, still marked as missing.
  const gainOrLoss = difference.value?.lt(0)
    ? borc('655', farkTutar('Alış bedelinin nominali aşan kısmı', cost, nominal))
    : alacak('642', difference);
  return buildJournal([
    {
      ...BOND,
      key: 'tahvil-alis',
      title: hasCoupons ? 'Tahvil alışı' : 'Bono alışı',
      description: 'Menkul kıymet satın alındı.',
      assumptions: [
        'Alış bedeli olarak analizde kullanılan getiriden bulunan kirli fiyat alındı; gerçek alış bedeli farklıysa banka dekontundaki tutarla kaydedin.',
      ],
      choices: ['menkulKiymetHesabi'],
      // The whole price paid, accrued interest included, goes to the security account; the coupon
      // entry relies on finding that interest there.
      lines: (selections) => borcAlacak(chosen(selections, 'menkulKiymetHesabi'), '102', purchase),
    },
    ...(hasCoupons ? couponEntries(result, currency, bought) : []),
    {
      ...BOND,
      key: 'tahvil-itfa',
      title: 'Vade sonunda itfa',
      description: 'Menkul kıymet vade sonunda nominal değerden itfa edildi.',
      assumptions: [
        'Alış bedeli ile nominal değer arasındaki fark itfada faiz geliri (642) veya menkul kıymet zararı (655) olarak kaydedilir.',
        'Vadeden önce bir dönem kapanıyorsa alıştan dönem sonuna kadar işleyen gelir 181 hesabıyla o döneme alınır ve itfada kapatılır (VUK md. 279).',
      ],
      choices: ['menkulKiymetHesabi'],
      // With a nominal of 1,000 and a cost of 980, the debit of 1,000 equals 980 plus 20 of
      // income. At a loss the last line is a debit and joins the nominal.
      lines: (selections) => [
        borc('102', nominal),
        alacak(chosen(selections, 'menkulKiymetHesabi'), cost),
        gainOrLoss,
      ],
    },
  ]);
}
