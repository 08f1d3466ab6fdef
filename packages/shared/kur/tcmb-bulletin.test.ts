/*
 * Checks the way from the central bank's XML to rows of the rate table, the reasons for which a
 * bulletin is refused, and the days for which archived ones are tried. Two builders write the XML,
 * so each case spells out only the part that matters to it.
 */
import { expect, test } from 'vitest';
import { parseTcmbXml, tcmbArchiveCandidates, tcmbToFxRateRows } from './tcmb-bulletin.ts';

const bulletin = (currencies: string, root = 'Tarih="14.01.2026" Date="01/14/2026" Bulten_No="2026/9"') =>
  `<?xml version="1.0" encoding="UTF-8"?>\n<Tarih_Date ${root} >\n${currencies}\n</Tarih_Date>`;

const currency = (code: string, content: string) =>
  `<Currency CrossOrder="0" Kod="${code}" CurrencyCode="${code}"><CurrencyName>${code}</CurrencyName>${content}</Currency>`;

// Each element tries one edge: a lower-case code is raised, an empty or absent quote becomes null,
// and a missing unit counts as 1. The units 0 and "1,5" cost EUR and GBP their place, and CHF has
// neither a positive nor a readable quote. The two-letter code and the element cut off before its
// closing tag vanish without a warning.
test('a bulletin becomes rows of the rate table; currencies without a usable rate are left out by name', () => {
  const reading = parseTcmbXml(
    bulletin(
      [
        currency(
          'usd',
          '<Unit>1</Unit><ForexBuying>41.8521</ForexBuying><ForexSelling>41.9277</ForexSelling><BanknoteBuying>41.8228</BanknoteBuying><BanknoteSelling>41.9906</BanknoteSelling>',
        ),
        currency(
          'JPY',
          '<Unit>100</Unit><ForexBuying>26.41</ForexBuying><ForexSelling></ForexSelling><BanknoteBuying/>',
        ),
        currency('XDR', '<ForexBuying>57.1</ForexBuying>'),
        currency('EUR', '<Unit>0</Unit><ForexBuying>48</ForexBuying>'),
        currency('GBP', '<Unit>1,5</Unit><ForexBuying>55</ForexBuying>'),
        currency('CHF', '<Unit>1</Unit><ForexBuying>0</ForexBuying><ForexSelling>52,1</ForexSelling>'),
        currency('US', '<ForexBuying>1</ForexBuying>'),
        '<Currency CurrencyCode="SEK"><Unit>1</Unit><ForexBuying>4.5</Fo',
      ].join('\n'),
    ),
  );
  // Narrows the type for the calls below, and shows the parser's own reason if it refuses.
  if (!reading.ok) throw new Error(reading.error);
  expect(reading).toMatchObject({
    rateDate: '2026-01-14',
    bulletinNo: '2026/9',
    warnings: [
      'EUR birimi doğrulanamadığı için bu kur alınmadı.',
      'GBP birimi doğrulanamadığı için bu kur alınmadı.',
      'CHF için geçerli kur değeri bulunamadı.',
    ],
  });
  const day = { rateDate: '2026-01-14', source: 'TCMB' };
  const none = { buying: null, selling: null, forexSelling: null };
  // The banknote quotes land in `buying` and `selling`, the forex ones keep their names.
  expect(tcmbToFxRateRows(reading)).toEqual([
    {
      ...day,
      currency: 'USD',
      unit: 1,
      forexBuying: '41.8521',
      forexSelling: '41.9277',
      buying: '41.8228',
      selling: '41.9906',
    },
    { ...day, ...none, currency: 'JPY', unit: 100, forexBuying: '26.41' },
    { ...day, ...none, currency: 'XDR', unit: 1, forexBuying: '57.1' },
  ]);
});

const USD = currency('USD', '<ForexBuying>41</ForexBuying>');

// The expected day is 6 January throughout. 29.02.2023 has the right shape but is no day of the
// calendar. The last case has the right date and fails because its only currency has no quote.
test.each([
  ['<html></html>', 'TCMB kur bülteninin tarihi okunamadı.'],
  [bulletin(USD, 'Bulten_No="1"'), 'TCMB kur bülteninin tarihi okunamadı.'],
  [bulletin(USD, 'Tarih="29.02.2023"'), 'TCMB kur bülteninin tarihi geçersiz.'],
  [
    bulletin(USD, 'Tarih="05.01.2026"'),
    'TCMB kur tarihi doğrulanamadı: beklenen 2026-01-06, bültende 2026-01-05.',
  ],
  [bulletin(currency('USD', ''), 'Tarih="06.01.2026"'), 'TCMB bülteninde geçerli döviz kuru bulunamadı.'],
])('%s is refused', (xml, error) => {
  expect(parseTcmbXml(xml, '2026-01-06')).toEqual({ ok: false, error });
});

// The look-back counts calendar days, not working days: three days back from Monday the 12th leave
// only Friday the 9th.
test('archived bulletins are tried from the nearest working day backwards', () => {
  expect(tcmbArchiveCandidates('2026-01-12', 3)).toEqual([
    { date: '2026-01-09', url: 'https://www.tcmb.gov.tr/kurlar/202601/09012026.xml' },
  ]);
  const days = (date: string, lookback: number) =>
    tcmbArchiveCandidates(date, lookback).map((candidate) => candidate.date);
  expect(days('2026-01-14', 5)).toEqual(['2026-01-13', '2026-01-12', '2026-01-09']);
  expect(days('2026-01-14', 0)).toEqual([]);
});
