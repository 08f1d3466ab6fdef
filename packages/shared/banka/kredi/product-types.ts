import { COMPANY_CARD, LEASING } from '../../analiz/accounts/loan-names.ts';
import { defined } from '../../money/defined.ts';
import { compareText, valueKey } from '../../text/folding.ts';
import type { CashNoncash } from './terms.ts';

const BASIS = 'Bankaların ticari kredi ürünleri; yasal bir sınıflama değildir.';
const SINCE = '2000-01-01';

export const INSTALLMENT_PRODUCT_TYPE = defined('Taksitli ticari kredi', BASIS, SINCE);
export const OVERDRAFT_PRODUCT_TYPE = defined('Kredili mevduat hesabı', BASIS, SINCE);
export const DBS_PRODUCT_TYPE = defined('DBS', BASIS, SINCE);
export const LC_PRODUCT_TYPE = defined('Akreditif', BASIS, SINCE);
export const GUARANTEE_PRODUCT_TYPE = defined('Teminat mektubu', BASIS, SINCE);

export interface ProductType {
  name: string;
  cashNoncash: CashNoncash;
  /** Money leaves only if the bank is called on: the maturity is no payment. */
  separatePayment?: true;
  /** Drawn and repaid on any day; its interest is paid as it runs up. */
  revolving?: true;
  /** What else banks and users call it, as words of the folded name. */
  alsoCalled?: RegExp;
}

export const PRODUCT_TYPES = defined<readonly ProductType[]>(
  [
    { name: 'Spot kredi', cashNoncash: 'nakit', alsoCalled: /^spot\b/ },
    {
      name: 'Rotatif kredi',
      cashNoncash: 'nakit',
      revolving: true,
      alsoCalled: /\b(rotatif|b\.?c\.?h|borclu cari( hesap)?)\b/,
    },
    { name: INSTALLMENT_PRODUCT_TYPE.value, cashNoncash: 'nakit', alsoCalled: /\btaksitli (\w+ )?kredi/ },
    {
      name: OVERDRAFT_PRODUCT_TYPE.value,
      cashNoncash: 'nakit',
      revolving: true,
      alsoCalled: /\b(kmh|kredili mevduat|kredili (vadesiz )?hesap|ek hesap|esnek (ticari )?hesap)\b/,
    },
    { name: 'İhracat kredisi', cashNoncash: 'nakit' },
    { name: 'Şirket kredi kartı', cashNoncash: 'nakit' },
    {
      name: 'Çek kredisi',
      cashNoncash: 'gayrinakdi',
      separatePayment: true,
      alsoCalled: /\bcek (karne|taahhu[dt]|yapra|defter|sorumlulu)/,
    },
    {
      name: DBS_PRODUCT_TYPE.value,
      cashNoncash: 'gayrinakdi',
      alsoCalled: /\bdogrudan borclandirma(?!.*\bkredi)/,
    },
    {
      name: GUARANTEE_PRODUCT_TYPE.value,
      cashNoncash: 'gayrinakdi',
      separatePayment: true,
      alsoCalled:
        /\b((?:teminat|garanti|t\.?) ?mektu[bp]\w*|tem\.? ?mek\w*|(?:gecici|kesin|avans) tem(?:inati?|\.)|kontr?garanti|harici garanti)(?!\w)(?!.*\b(kredi(?!si$)|karsilig))|^(tm|mektup(lar)?)$/,
    },
    {
      name: LC_PRODUCT_TYPE.value,
      cashNoncash: 'gayrinakdi',
      alsoCalled: /\bakreditif(i|ler|leri)?\b(?!.*\b(kredi|finans))|^l\/?c$/,
    },
  ],
  BASIS,
  SINCE,
);

export const PRODUCT_TYPE_NAMES = PRODUCT_TYPES.value.map((type) => type.name);

const TYPES_BY_KEY = new Map(PRODUCT_TYPES.value.map((type) => [valueKey(type.name), type]));

/** Users and imported records spell the names in their own ways. */
export function findProductType(name: string): ProductType | undefined {
  const key = valueKey(name);
  return TYPES_BY_KEY.get(key) ?? PRODUCT_TYPES.value.find(({ alsoCalled }) => alsoCalled?.test(key));
}

export const defaultCashNoncash = (productType: string): CashNoncash | null =>
  findProductType(productType)?.cashNoncash ?? null;

export const isSeparatePaymentProduct = ({ productType }: { productType: string }): boolean =>
  findProductType(productType)?.separatePayment === true;

export const isRevolvingProduct = ({ productType }: { productType: string }): boolean =>
  findProductType(productType)?.revolving === true;

export const isLetterOfCredit = ({ productType }: { productType: string }): boolean =>
  findProductType(productType)?.name === LC_PRODUCT_TYPE.value;

/** Its purchases bear no interest while they are paid on their day. */
export const isCompanyCard = ({ productType }: { productType: string }): boolean =>
  COMPANY_CARD.test(valueKey(productType));

/** It pays those who sell to the company: no money comes to an account with it. */
export const paysSellers = (product: { productType: string }): boolean =>
  isCompanyCard(product) || LEASING.test(valueKey(product.productType));

/** Each name once: the defined types in their order, then the others alphabetically. */
export function orderProductNames(names: readonly string[]): string[] {
  const rank = (name: string) =>
    PRODUCT_TYPE_NAMES.includes(name) ? PRODUCT_TYPE_NAMES.indexOf(name) : PRODUCT_TYPE_NAMES.length;
  return [...new Set(names)].sort((a, b) => rank(a) - rank(b) || compareText(a, b));
}
