/** The currencies of the central bank's bulletin, and the lira. */
const CURRENCY_NAMES: Readonly<Record<string, string>> = {
  TRY: 'Türk lirası',
  USD: 'ABD doları',
  EUR: 'Euro',
  GBP: 'İngiliz sterlini',
  CHF: 'İsviçre frangı',
  JPY: 'Japon yeni',
  AED: 'Birleşik Arap Emirlikleri dirhemi',
  AUD: 'Avustralya doları',
  AZN: 'Azerbaycan manatı',
  BGN: 'Bulgar levası',
  CAD: 'Kanada doları',
  CNY: 'Çin yuanı',
  DKK: 'Danimarka kronu',
  KRW: 'Güney Kore wonu',
  KWD: 'Kuveyt dinarı',
  KZT: 'Kazakistan tengesi',
  NOK: 'Norveç kronu',
  PKR: 'Pakistan rupisi',
  QAR: 'Katar riyali',
  RON: 'Rumen leyi',
  RUB: 'Rus rublesi',
  SAR: 'Suudi Arabistan riyali',
  SEK: 'İsveç kronu',
  XDR: 'Özel çekme hakkı',
};

/** For how many units the central bank quotes a currency. */
export const bulletinUnitOf = (code: string): number => (code === 'JPY' ? 100 : 1);

export const FOREIGN_CURRENCIES = Object.keys(CURRENCY_NAMES).filter((code) => code !== 'TRY');

export const currencyName = (code: string): string => CURRENCY_NAMES[code] ?? code;

/** The currencies of which the top bar tells the rate, in its order. */
export const FX_STRIP_CURRENCIES: readonly string[] = ['USD', 'EUR', 'GBP'];

export const KNOWN_CURRENCIES: readonly string[] = Object.keys(CURRENCY_NAMES);
