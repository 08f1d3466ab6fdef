// Accountants, lawyers and advisers who work for themselves: whoever pays them keeps back a fifth of the fee (GVK md. 94).
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { typeInTitle } from '../../sirket/companies/title-type.ts';
import { nameKey } from './import/judged/unclear-entries.ts';

interface Paid {
  description: string;
  counterparty?: string | null;
}

/** Banks print "AŞ" without its points, and what was paid behind it; "Taş" is a surname, but for a bank's "TAŞ" and "TAO". */
const STOCK_COMPANY = /(?<=\w )a ?s\b(?! evi)|\w*bank\w* (?:\w+ )?t ?a ?[so]\b/;

/** Banks shorten names that everybody knows: "BİM KİRA". */
const CHAIN = /\b(?:bim|a ?101|migros|carrefour\w*|sok (?:market\w*|(?=kira)))/;

/** "Vakıf mahallesi daire kirası" tells where it is, not who pays. */
export const companyIn = ({ counterparty = null, description }: Paid): string | null =>
  typeInTitle(counterparty)
    ? counterparty
    : ['LTD', 'AS'].includes(typeInTitle(description) ?? '') ||
        [STOCK_COMPANY, CHAIN].some((company) => company.test(normalizeImportText(description)))
      ? description
      : null;

const TITLE = '(?:smmm|ymm|(?:avukat|musavir|muhasebeci|danisman)(?:y?[ae]|s?i(?:n[ae])?)?)';
/** A chamber of theirs, and a safety bureau. */
const NO_PERSON = '^(?!.*\\b(?:oda|odasi|baro|barosu|birligi|osgb|aidat\\w*)\\b)';
/** They sign with their title. */
const SELF_EMPLOYED = new RegExp(`${NO_PERSON}.*\\b${TITLE}\\b`);
/** "Avukat Ece Su", but not "Avukat cübbesi" */
const NAMED_SELF_EMPLOYED = new RegExp(`${NO_PERSON}.*\\b${TITLE}(?: \\w+){2,}$`);
/** "Muhasebe ücreti", but not "Muhasebe programı" */
const FEE = new RegExp(
  `\\b(?:${TITLE}|muhasebe|musavirlik|avukatlik|vekalet)(?: (?:ucret|hizmet|odeme|makbuz)\\w*)*$`,
);

/** "Av. Selin Kaya", but not "Ege Av Bayii" */
const titled = (name: string): string => name.replace(/\bav\./i, 'avukat ');

export const isSelfEmployed = ({ counterparty, description }: Paid): boolean =>
  counterparty
    ? SELF_EMPLOYED.test(normalizeImportText(titled(counterparty)))
    : NAMED_SELF_EMPLOYED.test(nameKey(titled(description)));

/** From a notary's fee nothing is kept back (GVK md. 94), and a program has no fee. */
const NO_FEE_PAID = /\b(?:noter|yazilim|bilisim)/;

/** A company’s fee is its own, whole. */
export const namesFee = (entry: Paid): boolean =>
  !companyIn(entry) &&
  !NO_FEE_PAID.test(normalizeImportText(`${entry.description} ${entry.counterparty ?? ''}`)) &&
  (isSelfEmployed(entry) || FEE.test(nameKey(entry.description.replace(OWN_TAX, ''))));

const WITHHELD = /\b(?:stopaj|muhtasar|muhsgk)/;
/** "Muhasebe ücreti (brüt 3.000, stopaj 600)" */
const OWN_TAX = /[\s,(+-]+(?:br[üu]t|net|stopaj).*$/i;
/** A rent or a fee that is told with its tax or without it: "Dükkan kirası (stopaj dahil)" */
const IN_ITSELF =
  /\b(?:brut|net|stopajli|stopajsiz|stopaj\w* (?:dahil|haric|dus\w+|kesil\w+|sonra\w*|yok))\b/;
const OF_GROSS = 0.2;
const OF_NET = 0.25;

/** "Dükkan kirası 12.500, stopaj 2.500" */
const namesShare = (description: string, paid: number, share: number): boolean =>
  (description.match(/\d[\d.]*(?:,\d+)?/g) ?? []).some(
    (told) => Math.abs(paid * share - Number(told.replaceAll('.', '').replace(',', '.'))) < 1,
  );

/** Its text has the fifth that was kept back of it. */
export const namesFifth = (description: string, paid: number): boolean =>
  namesShare(description, paid, OF_GROSS);

/** Whether an entry is itself the withheld tax, "Kira stopajı", and no rent or fee whose text speaks of its own. */
export function paysWithheldTax({ description, counterparty }: Paid, paid: number): boolean {
  const folded = normalizeImportText(`${description} ${counterparty ?? ''}`);
  return (
    WITHHELD.test(folded) &&
    !IN_ITSELF.test(folded) &&
    ![OF_GROSS, OF_NET].some((share) => namesShare(description, paid, share))
  );
}
