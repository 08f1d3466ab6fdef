// Money that a company sends itself: it leaves one of its accounts and comes to another, and is nobody's payment.
import { KNOWN_CURRENCIES } from '../../kur/currencies.ts';
import { currencyCalled } from '../../sheets/money-cell.ts';
import { foldText } from '../../text/folding.ts';
import { GENERIC_DESCRIPTION_WORDS, MIN_TOKEN_LENGTH } from './limits.ts';

const FORMAL_WORDS =
  'gonderen alici hesabina hesabindan hesabimiza hesabima hesabimdan transfer aktarim swift hvl'.split(' ');
/** What banks call a transfer between one's own accounts. */
const BETWEEN_ACCOUNTS =
  'virman virmani hesaplar hesaplarim hesaplararasi arasi kendi hesabimdan hesabimizdan'.split(' ');
/** What they call currency that the company sells or buys. */
const EXCHANGE =
  /\b(?:doviz|dvz|efektif|kambiyo|usd|eur|gbp|chf|dolar|avro|sterlin|dth)\w*(?: (?:tl|try))? (?:alis(?!veris)|alim|satis|satim|boz)\w*|\barbitraj\w*/;
const EXCHANGE_WORDS = [
  ...'doviz dvz dth efektif kambiyo alisi alimi satisi satimi bozumu bozdurma arbitraji kurundan karsiligi'.split(
    ' ',
  ),
  ...'dolari euro avro sterlini hesaba internet mobil subesiz gise'.split(' '),
  ...KNOWN_CURRENCIES.map((code) => code.toLowerCase()),
];
/** Banks cut long names off; so many words tell a company from its sister. */
const TELLING_WORDS = 2;

const wordsOf = (text: string) =>
  foldText(text)
    .split(' ')
    .filter((word) => word.length >= MIN_TOKEN_LENGTH.value && !/\d/.test(word));

/** Whether a text speaks of money between accounts, whoever's they are. */
export const isBetweenAccounts = (text: string): boolean =>
  wordsOf(text).some((word) => BETWEEN_ACCOUNTS.includes(word));

/** Whether a text speaks of money that comes back in another currency. */
export const isExchange = (text: string): boolean => EXCHANGE.test(foldText(text));
export const withoutExchange = (folded: string): string => folded.replace(EXCHANGE, '');

/** Tells in which currencies the other side of an exchange may lie, by its text and the currency of the account that shows it. */
export function exchangedWith(text: string, own: string): (currency: string) => boolean {
  const folded = foldText(text);
  const named = folded.split(' ').flatMap((word) => currencyCalled(word) ?? []);
  const other = named.find((code) => code !== own);
  if (other) return (currency) => currency === other;
  // Arbitrage is between two foreign currencies.
  const isForeign = own === 'TRY' || /\barbitraj/.test(folded);
  return (currency) => currency !== own && (currency !== 'TRY') === isForeign;
}

/** Words of a firm's name that tell no firm from another, but tell that one is named. */
const FIRM_WORDS = /\b(ltd|sti|limited|anonim|sirketi|san(ayi)? (ve )?tic(aret)?|(?<!bankasi )a s)\b/;

/**
 * Tells whether a movement names somebody other than the company and banks: in its own field, by a firm's name, or by that of
 * a known party.
 */
export function namesAnother(company: string, banks: readonly string[], parties: readonly string[]) {
  const generic = [...GENERIC_DESCRIPTION_WORDS.value, ...FORMAL_WORDS, ...banks.flatMap(wordsOf)];
  const own = wordsOf(company).filter((word) => !generic.includes(word));
  const othersIn = (text: string) => wordsOf(text).filter((word) => ![...own, ...generic].includes(word));
  const known = Map.groupBy(
    parties.map(othersIn).filter(({ length }) => length >= TELLING_WORDS),
    ([first]) => first,
  );
  const namesKnown = (text: string) => {
    const words = othersIn(text);
    return words.some((word) =>
      known.get(word)?.some((name) => name.slice(0, TELLING_WORDS).every((one) => words.includes(one))),
    );
  };
  return ({ description, counterparty }: { description: string; counterparty: string | null }): boolean =>
    namesKnown(description) ||
    (othersIn(counterparty ?? '').length > 0 && !foldText(counterparty ?? '').includes('banka')) ||
    (FIRM_WORDS.test(foldText(description)) &&
      !wordsOf(description).some((word) => own.includes(word)) &&
      othersIn(description).length > 0);
}

/**
 * Tells whether a movement's text names the company, or its own accounts, and nobody else but banks; of currency that it
 * sells or buys only when asked to, since nothing of the same amount comes to another account.
 */
export function namesOnly(
  company: string,
  banks: readonly string[],
  { alsoExchanges = false } = {},
): (text: string) => boolean {
  const generic = [...GENERIC_DESCRIPTION_WORDS.value, ...FORMAL_WORDS, ...BETWEEN_ACCOUNTS];
  const own = wordsOf(company).filter((word) => !generic.includes(word));
  const known = [...own, ...generic, ...banks.flatMap(wordsOf)];
  const telling = own.slice(0, TELLING_WORDS);
  return (text) => {
    const words = wordsOf(text);
    const namesOwner =
      telling.length > 0 && telling.every((name) => words.some((word) => name.startsWith(word)));
    const exchanged = alsoExchanges && isExchange(text);
    const expected = exchanged ? [...known, ...EXCHANGE_WORDS] : known;
    return (
      (namesOwner || exchanged || isBetweenAccounts(text)) &&
      words.every((word) => expected.some((one) => one.startsWith(word)))
    );
  };
}
