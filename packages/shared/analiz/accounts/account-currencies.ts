import { defined } from '../../money/defined.ts';
import { isPartyAbroad } from '../../sirket/companies/abroad.ts';
import { foldChars } from '../../text/folding.ts';
import { hasBalance } from '../tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '../tablolar/lines/parsed-mizan.ts';
import { isUnder } from '../tablolar/lines/sums.ts';
import { TEKDUZEN_VALID_FROM } from '../tablolar/templates/basis.ts';

/** Account names join codes to numbers and other words: "YAPIKREDI_USD", "6299123EUR". */
const code = (codes: string, sign?: string) =>
  new RegExp(`(?<![a-z])(${codes})(?![a-z])${sign ? `|[${sign}]` : ''}`);

/**
 * The patterns read folded names. Only whole words count: "Eurotek" holds no euros, and "Cad." is a street. A code or
 * sign tells by itself; a word may be part of a firm's name, and so may a code that reads like one.
 */
export const CLOSING_FX_CURRENCY_NAMES = defined<readonly { code: string; sign?: RegExp; word?: RegExp }[]>(
  [
    { code: 'USD', sign: code('usd', '$'), word: /(?<!kanada |avustralya )\bdolari?\b/ },
    { code: 'EUR', sign: code('eur', '€'), word: /\b(euro|avro)\b/ },
    { code: 'GBP', sign: code('gbp', '£'), word: /\b(sterlini?|sterling|pound)\b/ },
    { code: 'CHF', sign: code('chf'), word: /\bisvicre frangi\b/ },
    { code: 'JPY', sign: code('jpy'), word: /\bjapon yeni\b/ },
    { code: 'CAD', sign: /\(cad\)/, word: /\bkanada dolari\b/ },
    { code: 'AUD', sign: code('aud'), word: /\bavustralya dolari\b/ },
    { code: 'CNY', sign: code('cny|rmb'), word: /\bcin yuani\b/ },
    { code: 'RUB', sign: code('rub'), word: /\bruble(si)?\b/ },
    { code: 'AED', sign: code('aed'), word: /\bdirhemi?\b/ },
    { code: 'SAR', word: /\bsar\b|\b(suudi|arabistan) riyali?\b/ },
    { code: 'QAR', sign: code('qar'), word: /\bkatar riyali?\b/ },
    { code: 'KWD', sign: code('kwd'), word: /\bkuveyt dinari?\b/ },
    { code: 'AZN', sign: code('azn'), word: /\bmanati?\b/ },
    { code: 'KZT', sign: code('kzt'), word: /\btengesi?\b/ },
    { code: 'BGN', sign: code('bgn'), word: /\bbulgar levasi\b/ },
    { code: 'RON', word: /\bron\b|\b(rumen|romen) leyi\b/ },
    { code: 'SEK', word: /\bsek\b|\bisvec kronu\b/ },
    { code: 'NOK', word: /\bnok\b|\bnorvec kronu\b/ },
    { code: 'DKK', sign: code('dkk'), word: /\bdanimarka kronu\b/ },
    { code: 'KRW', sign: code('krw'), word: /\bkore wonu\b/ },
    { code: 'PKR', sign: code('pkr'), word: /\bpakistan rupisi\b/ },
  ],
  'Mizanda döviz cinsi alanı yoktur; dövizli alt hesaplar adlarında para birimini taşır.',
  TEKDUZEN_VALID_FROM,
);

/** Of tens of thousands of accounts few name a currency. */
const SOME_CURRENCY = new RegExp(
  CLOSING_FX_CURRENCY_NAMES.value
    .flatMap(({ sign, word }) => [sign, word].flatMap((pattern) => pattern?.source ?? []))
    .join('|'),
);
const ANY_FOREIGN_CURRENCY = /\b(doviz(li|e)?|yabanci para|yp|dth)\b/;

/** Up to its legal form or trade a name is a firm's own: "Euro Cam San. ve Tic. Ltd. Şti." */
const FIRM =
  /^.*\b(a\.? ?s|as|anonim|ltd|limited|sti|sirketi|san|sanayi|tic|ticaret|insaat|gmbh|inc|llc|corp)\b\.?/;
/** Of a counterparty's account only the name's end tells of the account: "Çelik Yapı Euro Hesabı", "Dövizli Alıcılar". */
const END_OF_NAME =
  /\S+( (hesa(?:p|bi?)|hesaplar\w*|hs|cari\w*|kredisi|alicilar\w*|saticilar\w*|musteriler\w*|tedarikciler\w*|verilen|alinan|siparis|avans\w*|cekler\w*|senetler\w*|borclar\w*|alacaklar\w*))*\W*$/;

type Named = Pick<ParsedMizanLine, 'accountCode' | 'accountName'>;

/** What of the name isn't a firm's. */
function ownWords({ accountCode, accountName }: Named): string {
  const name = foldChars(accountName);
  const rest = name.replace(FIRM, '');
  if (rest !== name || !isUnder(accountCode, COUNTERPARTIES)) return rest;
  const [end = ''] = END_OF_NAME.exec(name) ?? [];
  return name.includes(' ') ? end : name;
}

const COUNTERPARTIES = ['12', '159', '22', '32', '340', '42'];

export function currenciesNamedBy(line: Named): string[] {
  const name = foldChars(line.accountName);
  if (!SOME_CURRENCY.test(name)) return [];
  const words = ownWords(line);
  return CLOSING_FX_CURRENCY_NAMES.value
    .filter(({ sign, word }) => sign?.test(name) || word?.test(words))
    .map(({ code }) => code);
}

/** Also when the name doesn't say which currency: "Döviz kasası". */
export const isForeignCurrencyAccount = (line: Named): boolean =>
  currenciesNamedBy(line).length > 0 ||
  (ANY_FOREIGN_CURRENCY.test(foldChars(line.accountName)) && ANY_FOREIGN_CURRENCY.test(ownWords(line)));

/** Who sits in another country seldom owes lira or is owed any: in which currency, only the user knows. */
export const mayBeInForeignCurrency = (line: Named): boolean =>
  isForeignCurrencyAccount(line) ||
  (isUnder(line.accountCode, COUNTERPARTIES) && isPartyAbroad(line.accountName));

export const foreignCurrencyCodesInLines = (lines: readonly ParsedMizanLine[]): string[] =>
  [...new Set(lines.filter(hasBalance).flatMap(currenciesNamedBy))].sort();
