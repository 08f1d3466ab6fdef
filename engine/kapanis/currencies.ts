/*
 * Finds out from an account's name whether it is kept in a foreign currency, and in which. Names
 * are folded first, then tested against one combined pattern, and only a hit is worked through
 * currency by currency. The list for a whole trial balance is built from the accounts that have a
 * balance. A name may yield several codes, or none although it speaks of foreign currency in
 * general.
 */
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { TEKDUZEN_VALID_FROM } from '#shared/analiz/tablolar/templates/basis.ts';
import { defined } from '#shared/money/defined.ts';
import { foldChars } from '#shared/text/folding.ts';

/** The patterns read folded names. Only whole words count: "Eurotek" holds no euros, and "Cad." is a street. */
export const CLOSING_FX_CURRENCY_NAMES = defined<readonly { code: string; pattern: RegExp }[]>(
  [
    { code: 'USD', pattern: /\busd\b|\$|(?<!kanada |avustralya )\bdolari?\b/ },
    { code: 'EUR', pattern: /\b(eur|euro|avro)\b|€/ },
    { code: 'GBP', pattern: /\b(gbp|sterlini?)\b|£/ },
    { code: 'CHF', pattern: /\b(chf|isvicre frangi)\b/ },
    { code: 'JPY', pattern: /\b(jpy|japon yeni)\b/ },
    { code: 'CAD', pattern: /\bkanada dolari\b|\(cad\)/ },
    { code: 'AUD', pattern: /\b(aud|avustralya dolari)\b/ },
    { code: 'CNY', pattern: /\b(cny|rmb|cin yuani)\b/ },
    { code: 'RUB', pattern: /\b(rub|ruble(si)?)\b/ },
    { code: 'AED', pattern: /\b(aed|dirhemi?)\b/ },
  ],
  'Mizanda döviz cinsi alanı yoktur; dövizli alt hesaplar adlarında para birimini taşır.',
  TEKDUZEN_VALID_FROM,
);

/** Of tens of thousands of accounts few name a currency. */
const SOME_CURRENCY = new RegExp(
  CLOSING_FX_CURRENCY_NAMES.value.map(({ pattern }) => pattern.source).join('|'),
);
/**
 * Kept apart from the currency table because these words give no code: such an account counts as
 * foreign but adds nothing to the list of currencies.
 */
const ANY_FOREIGN_CURRENCY = /\b(doviz(li)?|yabanci para|dth)\b/;

type Named = Pick<ParsedMizanLine, 'accountName'>;

/**
 * Codes come in table order, whatever their order in the name: "eur usd" gives USD, then EUR.
 * "kanada dolari" gives CAD alone, as the lookbehind keeps it from USD.
 */
export function currenciesNamedBy({ accountName }: Named): string[] {
  const name = foldChars(accountName);
  return SOME_CURRENCY.test(name)
    ? CLOSING_FX_CURRENCY_NAMES.value.filter(({ pattern }) => pattern.test(name)).map(({ code }) => code)
    : [];
}

/** Also when the name doesn't say which currency: "Döviz kasası". */
export function isForeignCurrencyAccount({ accountName }: Named): boolean {
  const name = foldChars(accountName);
  return SOME_CURRENCY.test(name) || ANY_FOREIGN_CURRENCY.test(name);
}

/**
 * Accounts without a balance drop out first. Names giving USD, EUR and USD again end as EUR, USD.
 */
export const foreignCurrencyCodesInLines = (lines: readonly ParsedMizanLine[]): string[] =>
  [...new Set(lines.filter(hasBalance).flatMap(currenciesNamedBy))].sort();
