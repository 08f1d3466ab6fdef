import { addDays, isIsoDate, isWeekend } from '../dates/iso-date.ts';
import { decimalText } from '../money/decimal.ts';
import { readDecimal } from '../text/display.ts';
import { FX_LOOKBACK_DAYS, type RateQuotes } from './fx-rate.ts';

const BULLETIN_ENDPOINT = 'https://www.tcmb.gov.tr/kurlar';
/** The newest bulletin, whatever its day. */
export const TCMB_CURRENT_URL = `${BULLETIN_ENDPOINT}/today.xml`;

export interface TcmbRate {
  currency: string;
  /** The number of currency units for which the rates are quoted. */
  unit: number;
  forexBuying: string | null;
  forexSelling: string | null;
  banknoteBuying: string | null;
  banknoteSelling: string | null;
}

export interface TcmbBulletin {
  rateDate: string;
  bulletinNo: string | null;
  rates: TcmbRate[];
  /** One sentence for each currency that was left out. */
  warnings: string[];
}

export type TcmbReading = ({ ok: true } & TcmbBulletin) | { ok: false; error: string };

/** Reads the central bank's daily bulletin; with an expected date, only the bulletin of that day. */
export function parseTcmbXml(xml: string, expectedDate?: string): TcmbReading {
  const refused = (error: string): TcmbReading => ({ ok: false, error });
  const [, day, month, year] = /<Tarih_Date\s[^<>]*\bTarih="(\d\d)\.(\d\d)\.(\d{4})"/.exec(xml) ?? [];
  if (!year) return refused('TCMB kur bülteninin tarihi okunamadı.');
  const rateDate = `${year}-${month}-${day}`;
  if (!isIsoDate(rateDate)) return refused('TCMB kur bülteninin tarihi geçersiz.');
  if (expectedDate && expectedDate !== rateDate)
    return refused(`TCMB kur tarihi doğrulanamadı: beklenen ${expectedDate}, bültende ${rateDate}.`);

  const rates: TcmbRate[] = [];
  const warnings: string[] = [];
  for (const element of xml.split('</Currency>').slice(0, -1)) {
    const reading = readCurrency(element);
    if (typeof reading === 'string') warnings.push(reading);
    else if (reading) rates.push(reading);
  }
  if (!rates.length) return refused('TCMB bülteninde geçerli döviz kuru bulunamadı.');
  const bulletinNo = /\sBulten_No="([^"]+)"/.exec(xml)?.[1] ?? null;
  return { ok: true, rateDate, bulletinNo, rates, warnings };
}

/** The rate of one element, a warning when it holds none, or nothing when it names no currency. */
function readCurrency(element: string): TcmbRate | string | null {
  const start = /<Currency(\s[^<>]*)>/.exec(element);
  const currency = /\sCurrencyCode="([a-z]{3})"/i.exec(start?.[1] ?? '')?.[1]?.toUpperCase();
  if (!start || !currency) return null;
  const content = element.slice(start.index);
  const unit = Number(childText(content, 'Unit') ?? 1);
  if (!Number.isSafeInteger(unit) || unit <= 0)
    return `${currency} birimi doğrulanamadığı için bu kur alınmadı.`;
  const quotes = {
    forexBuying: rateText(content, 'ForexBuying'),
    forexSelling: rateText(content, 'ForexSelling'),
    banknoteBuying: rateText(content, 'BanknoteBuying'),
    banknoteSelling: rateText(content, 'BanknoteSelling'),
  };
  if (Object.values(quotes).every((quote) => quote === null))
    return `${currency} için geçerli kur değeri bulunamadı.`;
  return { currency, unit, ...quotes };
}

const childText = (content: string, name: string): string | undefined =>
  new RegExp(`<${name}>([^<]*)</${name}>`).exec(content)?.[1]?.trim();

/** What isn't a number above zero is no rate. */
function rateText(content: string, name: string): string | null {
  const rate = readDecimal(childText(content, name));
  return rate?.greaterThan(0) ? decimalText(rate) : null;
}

/** The bulletin as rows of the rate table, whose plain rates are those of banknotes. */
export const tcmbToFxRateRows = ({ rateDate, rates }: TcmbBulletin) =>
  rates.map(({ currency, unit, forexBuying, forexSelling, banknoteBuying, banknoteSelling }) => {
    const quotes: RateQuotes = {
      buying: banknoteBuying,
      selling: banknoteSelling,
      forexBuying,
      forexSelling,
    };
    return { rateDate, currency, unit, ...quotes, source: 'TCMB' as const };
  });

export interface ArchiveCandidate {
  date: string;
  url: string;
}

/** The archived bulletins before a day, the nearest first. None is published on weekends; on holidays it is missing. */
export function tcmbArchiveCandidates(
  date: string,
  lookbackDays: number = FX_LOOKBACK_DAYS.value,
): ArchiveCandidate[] {
  return Array.from({ length: lookbackDays }, (_, index) => addDays(date, -index - 1))
    .filter((day) => !isWeekend(day))
    .map((day) => ({ date: day, url: archiveUrl(day) }));
}

function archiveUrl(date: string): string {
  const [year, month, day] = date.split('-');
  return `${BULLETIN_ENDPOINT}/${year}${month}/${day}${month}${year}.xml`;
}
