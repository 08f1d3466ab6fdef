import { foldChars } from '../../text/folding.ts';
import { NEW_COMPANY } from './company-types.ts';

const ABROAD =
  /\b(?:yurt ?disi|yabanci|ithalat (?:satici|tedarikci)|ihracat (?:alici|musteri)|(?:almanya|hollanda|ingiltere|fransa|italya|ispanya|romanya|bulgaristan|azerbaycan|rusya|amerika|abd|uk|usa|dubai|ozbekistan|kktc)\b)/;
const FOREIGN_FORM =
  /\b(gmbh|(?<=\w )ag|b\.?v|n\.?v|s\.?a\.?r\.?l|s\.?r\.?l|s\.?r\.?o|s\.p\.a|(?<=\w )spa(?=\W*$)|d\.?o\.?o|llc|inc|corp|corporation|co(?:mpany)?[., ]+(?:ltd|limited)|pvt|plc|kft|(?<=\w )ab(?=\W*$)|sp\.? z\.? ?o\.? ?o|ooo|eood|fze|fzco|pte|pty|ltda)\b/;
const TURKISH_FORM = /\b(a\.? ?s|anonim|sti|sirketi)\b/;
/** What such a company keeps here is a taxpayer of its own. */
const SEAT_HERE = /\b(sube|irtibat)/;

const hasForeignForm = (name: string) => FOREIGN_FORM.test(name) && !TURKISH_FORM.test(name);

/** Whether an account is named for a company of another country. */
export function isCompanyAbroad(accountName: string): boolean {
  const name = foldChars(accountName);
  return ABROAD.test(name) || hasForeignForm(name);
}

/** Whether a customer or supplier sits in another country: a firm here may be named for one, as “Almanya Mobilya Ltd. Şti.”. */
export const isPartyAbroad = (accountName: string): boolean =>
  isCompanyAbroad(accountName) && !TURKISH_FORM.test(foldChars(accountName));

/** Whether an account of customers, suppliers or stocks tells of trade with other countries; many firms here are named for it. */
export function namesTradeAbroad(accountName: string): boolean {
  const name = foldChars(accountName);
  return isCompanyAbroad(accountName) || (/\b(ithalat|ihracat)/.test(name) && !TURKISH_FORM.test(name));
}

export interface Seat {
  name?: string;
  defaultCurrency?: string;
}

/** A group's company in another country: its name bears that country's legal form and its books another currency. */
export function isTaxedAbroad({ name = '', defaultCurrency = NEW_COMPANY.defaultCurrency }: Seat): boolean {
  const folded = foldChars(name);
  return defaultCurrency !== NEW_COMPANY.defaultCurrency && hasForeignForm(folded) && !SEAT_HERE.test(folded);
}

export const TAXED_ABROAD =
  'Adı ve para birimi, şirketin yurt dışında kurulu olduğunu gösteriyor; Türkiye’de yalnız burada elde ettiği kazançtan vergi öder (KVK md. 3). Buradaki şubesiyse adına “şube” ekleyin.';
