// What operations, investments and financing brought or took, item by item.
import { DIVIDEND, type Lender } from '#shared/analiz/accounts/current-accounts.ts';
import { ACCRUED_INTEREST, COMPANY_CARD } from '#shared/analiz/accounts/loan-names.ts';
import type { CashflowInput } from './build.ts';
import { DEBTS, FIXED_ASSETS, type Found, OPERATING, SECURITIES, TAXES } from './found.ts';
import {
  type AccountsSpec,
  bookedItem,
  depreciationItem,
  type Item,
  ifAny,
  investmentItem,
  plus,
  withBooked,
  without,
} from './items.ts';

/**
 * The movements of these lenders are taken out of the remaining accounts at the end of
 * operatingItems and shown elsewhere: partners and borrowed under financing, lent under investing.
 * A kind added here needs its own item there, or its movement drops out of the statement.
 */
const LENDER_KINDS: readonly Lender[] = ['partners', 'borrowed', 'lent'];

/** Stands among the loans, but is paid for goods, services and interest. */
const CARDS_AND_INTEREST: AccountsSpec = {
  label: 'Kredi kartı borçlarındaki ve işlemiş kredi faizlerindeki değişim',
  accounts: ['300', '303', '304', '309', '400', '409'],
  only: new RegExp(`${COMPANY_CARD.source}|${ACCRUED_INTEREST.source}`),
};

/** The part of a dividend that the tax office gets. */
const DIVIDEND_TAX: AccountsSpec = {
  label: 'Ödenecek kâr payı stopajındaki değişim',
  accounts: ['360'],
  only: DIVIDEND,
};

/**
 * Taken out of the operating remainder and shown under investing. The except pattern matches text
 * with a word that begins with "stok", unless "duran" occurs anywhere in it: "satılacak stoklar"
 * matches, "stok ve duran varlıklar" doesn't. It is case-sensitive and expects lower case.
 */
const ASSETS_FOR_SALE: AccountsSpec = {
  label: 'Elden çıkarılacak duran varlıklardaki değişim',
  accounts: ['294', '299'],
  except: /^(?!.*duran).*\bstok/,
};

/** The result without what is no operation's money, and what customers, suppliers and the state still owe or are owed. */
export function operatingItems(
  { netProfit, depreciation }: CashflowInput,
  {
    outside,
    exchangeInStocks,
    onCredit,
    dividends,
    earlierTax,
    renewalFund,
    granted,
    carriedHigher,
    lateDepreciated,
    derive,
    ofAccounts,
    ofLender,
    others,
  }: Found,
): Item[] {
  // Much of what is corrected here has its counterpart in another section, and the two must change
  // together or the total flow shifts. Results on securities and fixed assets return in
  // investingItems, those on debts and partners in financingItems. Dividend tax leaves the tax
  // item here and appears under financing, while cards and accrued interest leave the debts there
  // and appear here. The last item is the remainder, so an account shown separately has to be
  // subtracted from it.
  return [
    { label: 'Dönem net kârı (zararı)', figure: netProfit },
    depreciationItem(depreciation),
    ...bookedItem(
      'Dövizli kasa ve bankaların kur farkı',
      'nakdin değerini değiştirir, ama bir faaliyetin parası değildir; en altta ayrı gösterilir.',
      outside.cash,
    ),
    ...bookedItem(
      'Menkul kıymet ve duran varlık kârı (-) veya zararı',
      'satış bedelinin tamamı yatırım faaliyetlerindedir, değerleme nakit hareketi değildir.',
      outside.securities,
      outside.fixedAssets,
    ),
    ...bookedItem(
      'Mali borçların kur farkı',
      'borcu değiştirir, ama nakit hareketi değildir; ödenen kısmı finansman faaliyetlerindedir.',
      outside.debts,
      exchangeInStocks,
    ),
    ...bookedItem(
      'Ortaklarla ve grup şirketleriyle faiz',
      'varsa KDV’siyle cari hesaplarına eklenir; ödenen kısmı o hesapların hareketindedir.',
      outside.partners,
      outside.lent,
      outside.borrowed,
    ),
    ...bookedItem(
      'Henüz alınmayan kâr paylarındaki değişim',
      'gelir yazıldığında borçlu şirketin cari hesabına girer, ödenince para olur; verilen ödünç değildir.',
      dividends,
    ),
    ...bookedItem(
      'Ödenmemiş duran varlık ve pay bedellerindeki değişim',
      'borç veya alacak yazıldı, ama para hareketi değildir; bedel ödendiğinde yatırım tutarına girer.',
      onCredit.securities,
      onCredit.fixedAssets,
    ),
    ...bookedItem(
      'Yenileme fonundan kullanılan',
      'amortismanı karşıladı ya da gelire aktarıldı; nakit hareketi değildir.',
      renewalFund.used,
    ),
    ...bookedItem(
      'Özel fonda tutulan kurum destekleri',
      'gelir yazılmadı, ama para olarak kurumdan geldi; ortakların koyduğu sermaye değildir.',
      { ...granted, value: granted.value.negated() },
    ),
    ...bookedItem(
      'Önceki yılın kârından ayrılan vergi',
      'açılış mizanında henüz ayrılmamıştı; özkaynaktan çıkışı ortaklara ödeme değildir.',
      earlierTax,
    ),
    ...bookedItem(
      'Açılışın önceki yılın kapanışından farkı',
      'geçmiş yılların sonucu açılışta daha yüksek; karşılığı öbür satırlardaki değişimlerdedir, ortakların koyduğu para değildir.',
      { ...carriedHigher, value: lateDepreciated.minus(carriedHigher.value) },
    ),
    ...OPERATING.map((spec) => derive(spec)),
    without(derive(TAXES), ofAccounts(DIVIDEND_TAX)),
    ...ifAny(ofAccounts(CARDS_AND_INTEREST)),
    [...LENDER_KINDS.map(ofLender), ofAccounts(ASSETS_FOR_SALE)].reduce(without, others),
  ];
}

/** What securities, fixed assets and money lent within the group took or brought. */
export function investingItems(
  { depreciation }: CashflowInput,
  {
    outside,
    exchangeInAssets,
    onCredit,
    dividends,
    renewalFund,
    leased,
    revaluation,
    freeShares,
    lateDepreciated,
    derive,
    ofAccounts,
    ofLender,
  }: Found,
): Item[] {
  // Each reduce starts from the change in the accounts and folds the booked amounts into it one by
  // one. Leased assets are added here and subtracted from the debts in financingItems, so a lease
  // of 500 shifts both sections by 500 and leaves their sum unchanged. In the same way
  // lateDepreciated has its other side in the operating items. The last argument of investmentItem
  // is true when no fixed asset is bought or sold on credit on balance.
  return [
    [outside.securities, onCredit.securities].reduce(withBooked, plus(derive(SECURITIES), freeShares)),
    [outside.fixedAssets, renewalFund.put, onCredit.fixedAssets].reduce(
      withBooked,
      investmentItem(
        plus(
          derive(FIXED_ASSETS),
          revaluation.plus(leased).plus(lateDepreciated).minus(exchangeInAssets.value),
        ),
        depreciation,
        onCredit.fixedAssets.value.isZero(),
      ),
    ),
    ...ifAny(ofAccounts(ASSETS_FOR_SALE)),
    ...ifAny([outside.lent, dividends].reduce(withBooked, ofLender('lent'))),
  ];
}

/** What lenders and owners brought and got. */
export function financingItems({
  outside,
  exchangeInStocks,
  exchangeInAssets,
  leased,
  paidByOwners,
  carriedHigher,
  derive,
  ofAccounts,
  ofLender,
}: Found): Item[] {
  // Exchange differences that went into stocks or assets also changed the debts, so both are
  // folded in beside those booked as a result. carriedHigher is subtracted from what the owners
  // paid because operatingItems accounts for it as well. The partners' item stands without ifAny,
  // unlike those for borrowed money and dividend tax.
  return [
    [outside.debts, exchangeInStocks, exchangeInAssets].reduce(
      withBooked,
      without(plus(derive(DEBTS), leased.negated()), ofAccounts(CARDS_AND_INTEREST)),
    ),
    withBooked(ofLender('partners'), outside.partners),
    ...ifAny(withBooked(ofLender('borrowed'), outside.borrowed)),
    plus(paidByOwners, carriedHigher.value.negated()),
    ...ifAny(ofAccounts(DIVIDEND_TAX)),
  ];
}
