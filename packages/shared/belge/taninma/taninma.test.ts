/*
 * Runs whole inputs through the three ways into the reader: rows of a sheet or CSV, the text of a
 * document, and entries typed by hand. They share the form of their outcome, so two helpers reduce
 * it to lines and failed checks. The tests follow what a user meets: the detected kind, the
 * message, the checks with their severity, and the questions or warnings about currency and unit.
 * An outcome may be ok although checks failed, so the two are asserted apart. Amounts are small
 * enough to add up by hand, and several expected lines, above all the balancing entry 690, follow
 * from these sums.
 */
import { describe, expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import type { Row } from '../../sheets/sheet.ts';
import { parseManualEntry } from './manual-entry.ts';
import type { ParseOutcome } from './outcome.ts';
import { parseRows } from './parse-rows.ts';
import { parseText } from './parse-text.ts';

/**
 * Gives undefined where the outcome has no result, so an input that was refused can't pass for one
 * with an empty list.
 */
const linesOf = ({ result }: ParseOutcome) =>
  result?.lines.map((line) => `${line.rowNo} ${line.accountCode} ${line.debitBalance}/${line.creditBalance}`);
/**
 * Keeps the severity beside the code, since the same check is an ERROR for a trial balance and a
 * WARNING for a statement of labels and amounts.
 */
const failedChecks = ({ checks }: ParseOutcome) =>
  checks.filter(({ passed }) => !passed).map(({ checkCode, severity }) => `${checkCode} ${severity}`);

describe('tables', () => {
  // Account 100 repeats the sum of its two branches, 1.000 + 500, so counting it with them would
  // double the cash. Shared with the CSV test, which adds a row to it.
  const MIZAN: Row[] = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', 'Alacak Bakiyesi'],
    ['100', 'Kasa', '1.500,00', ''],
    ['100.01', 'Merkez', '1.000,00', ''],
    ['100.02', 'Şube', '500,00', ''],
    ['500', 'Sermaye', '', '1.500,00'],
  ];

  test('a trial balance behind a cover sheet is read without its parent accounts', () => {
    // The cover holds two of the cash-flow phrases, enough for detectTableType to call it NAKIT if
    // it stood alone. The trial balance on the second sheet must win all the same.
    const outcome = parseRows(
      [
        { name: 'Kapak', rows: [['Nakit ve nakit benzerleri, yatırım faaliyetleri']] },
        { name: 'Luca Mizan', rows: MIZAN },
      ],
      { format: 'xlsx' },
    );
    expect(outcome).toMatchObject({ ok: true, detectedKind: 'MIZAN' });
    expect(linesOf(outcome)).toEqual(['1 100.01 1000/0', '2 100.02 500/0', '3 500 0/1500']);
    expect(outcome.message).toBe(
      'Mizan olarak okundu: 3 satır; borç bakiyeleri 1.500,00 ₺, alacak bakiyeleri 1.500,00 ₺.',
    );
    expect(outcome.sourceInfo).toMatchObject({ kaynakProgram: 'Luca', hierarchyApplied: true });
    expect(failedChecks(outcome)).toEqual([]);
  });

  // Journals and ledgers are recognised but give no usable result, hence ok only for MIZAN. The
  // harder cases are a ledger that names its account in a row above the entries, a journal whose
  // dates stand in divider rows instead of a column, and a trial balance whose last columns tell
  // of the latest entry but which has balance columns.
  test.each<[string, string, Row[]]>([
    [
      'YEVMIYE',
      'Yevmiye No;Fiş Tarihi;Hesap Kodu;Hesap Adı;Borç;Alacak',
      [
        ['1', '05.01.2025', '100', 'Kasa', '9,00', ''],
        ['1', '05.01.2025', '500', 'Sermaye', '', '9,00'],
      ],
    ],
    [
      'MUAVIN',
      'Tarih;Hesap Kodu;Açıklama;Borç;Alacak;Bakiye',
      [
        ['05.01.2025', '100', 'Tahsilat', '9,00', '', '9,00'],
        ['06.01.2025', '100', 'Ödeme', '', '9,00', '0,00'],
      ],
    ],
    [
      'MUAVIN',
      'Tarih;Fiş No;Açıklama;Borç;Alacak;Bakiye',
      [['Hesap Kodu: 100.01'], ['05.01.2025', '1', 'Tahsilat', '9,00', '', '9,00']],
    ],
    [
      'YEVMIYE',
      'Hesap Kodu;Hesap Adı;Borç;Alacak',
      [
        ['-- 1 -- 05.01.2025 --'],
        ['100', 'Kasa', '9,00', ''],
        ['500', 'Sermaye', '', '9,00'],
        ['-- 2 -- 06.01.2025 --'],
        ['102', 'Bankalar', '4,00', ''],
        ['100', 'Kasa', '', '4,00'],
        ['-- 3 -- 07.01.2025 --'],
        ['102', 'Bankalar', '5,00', ''],
        ['100', 'Kasa', '', '5,00'],
      ],
    ],
    [
      'MIZAN',
      'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye;Son Hareket Tarihi;Son Fiş No',
      [
        ['100', 'Kasa', '9,00', '', '9,00', '', '05.01.2025', '1'],
        ['500', 'Sermaye', '', '9,00', '', '9,00', '05.01.2025', '1'],
      ],
    ],
  ])('%s is told from its columns: %s', (kind, headings, body) => {
    const outcome = parseRows([['ÖRNEK A.Ş.'], headings.split(';'), ...body], { format: 'xlsx' });
    expect(outcome).toMatchObject({ detectedKind: kind, ok: kind === 'MIZAN' });
  });

  // The names alone would fit a balance sheet. But the rows carry four numbers, turnovers of 900
  // and 400 beside a balance of 500, and without headings nothing says which one counts. Refusing
  // them is the expected outcome.
  test('a trial balance without headings is no balance sheet', () => {
    const names = ['Kasa', 'Bankalar', 'Alıcılar', 'Satıcılar', 'Sermaye'];
    const rows = names.map((name, index) => [`${index + 1}00`, name, 900, 400, 500, 0]);
    expect(parseRows(rows, { format: 'xlsx' })).toMatchObject({ ok: false, detectedKind: 'BILINMIYOR' });
  });

  test('a CSV with letters of two characters and wrong totals is read and its faults are told', () => {
    // NFD splits a letter such as "Ş" into a base letter and a mark, so headings and names no
    // longer equal their usual spelling. The added row of 7,00 has no counterpart: 1.500 debit
    // stands against 1.507 credit.
    const rows = [...MIZAN, ['320', 'Luca', '', '7,00']].map((row) =>
      row.map((cell) => String(cell).normalize('NFD')),
    );
    const outcome = parseRows(rows, { format: 'csv' });
    expect(outcome).toMatchObject({ ok: true, result: { sheetName: 'CSV', kaynakProgram: null } });
    expect(outcome.result?.lines[1]?.accountName).toBe('Şube');
    // Wrong totals don't stop the reading: ok stays true and both failed checks are reported as
    // errors.
    expect(failedChecks(outcome)).toEqual(['BILANCO_DENKLIGI ERROR', 'MIZAN_DENKLIGI ERROR']);
  });

  test('audited statements are no cash flow, and what their notes part counts once', () => {
    // Three statements stand below one another on one sheet. The balance sheet closes with 1500 +
    // 700 = 2200, and the income statement arrives at the same profit of 200 as the equity. The
    // receivables' 1000 is also printed as 300 + 700, and the tax of -50 as -70 + 20, so total and
    // parts must not both count. The cash-flow rows at the end hold enough phrases to turn the
    // whole table into NAKIT if they were not kept apart.
    const outcome = parseRows(
      [
        ['Dönen Varlıklar', 1500],
        ['Nakit ve Nakit Benzerleri', 500],
        ['Ticari Alacaklar', 1000],
        ['- İlişkili Taraflardan Ticari Alacaklar', 300],
        ['- İlişkili Olmayan Taraflardan Ticari Alacaklar', 700],
        ['Duran Varlıklar', 700],
        ['Kullanım Hakkı Varlıkları', 200],
        ['Maddi Olmayan Duran Varlıklar', 400],
        ['Ertelenmiş Vergi Varlığı', 100],
        ['Özkaynaklar', 2200],
        ['Ödenmiş Sermaye', 2000],
        ['Net Dönem Karı', 200],
        ['KAR VEYA ZARAR TABLOSU'],
        ['Hasılat', 1000],
        ['Satışların Maliyeti', -700],
        ['Yatırım Faaliyetlerinden Gelirler', 100],
        ['FİNANSMAN GİDERİ ÖNCESİ FAALİYET KARI', 400],
        ['Finansman Giderleri', -150],
        ['Vergi Gideri', -50],
        ['- Dönem Vergi Gideri', -70],
        ['- Ertelenmiş Vergi Geliri', 20],
        ['DÖNEM KARI', 200],
        ['NAKİT AKIŞ TABLOSU'],
        ['İşletme Faaliyetlerinden Nakit Akışları', 250],
        ['Yatırım Faaliyetlerinden Nakit Akışları', -100],
      ],
      {},
    );
    expect(outcome.checks.filter(({ passed }) => !passed)).toEqual([]);
    expect(outcome.result?.lines.filter(({ accountCode }) => accountCode.startsWith('12'))).toHaveLength(1);
  });

  test('a statement of labels and amounts gets its balancing entry; what it lacks may be accepted', () => {
    const outcome = parseRows(
      [
        ['Kasa', 500],
        ['Özel fon', 1],
        ['Sermaye', 400],
        ['Dönem Net Karı', 90],
        ['Yurtiçi Satışlar', 300],
        ['Satılan Ticari Mallar Maliyeti (-)', 200],
      ],
      { format: 'xlsx' },
    );
    expect(outcome).toMatchObject({ ok: true, detectedKind: 'DOGRUDAN_TABLO' });
    // Sales of 300 less costs of 200 leave 100, which the entry on 690 closes. Its row number 9999
    // keeps it apart from the rows of the table.
    expect(linesOf(outcome)?.at(-1)).toBe('9999 690 100/0');
    expect(outcome.sourceInfo?.docNote).toBe('BILANCO + GELIR_TABLOSU');
    // Each warning has its cause in the rows: assets of 500 against 400 + 90, a profit of 100
    // against the printed 90, the same gap of 10 left in the totals after the balancing entry, and
    // the special fund that has no code.
    expect(failedChecks(outcome)).toEqual([
      'BILANCO_DENKLIGI WARNING',
      'GT_BILANCO_UYUMU WARNING',
      'MIZAN_DENKLIGI WARNING',
      'ATLANAN_SATIR WARNING',
    ]);
  });

  // A table may be recognised and still give no lines. In the fourth case the heading and five
  // codes look like a trial balance, but the kind stays BILINMIYOR and the message passes on the
  // hint of detectTableType. The cash-flow cases differ in whether the sections have amounts.
  test.each<[string, Row[], string]>([
    [
      'NAKIT',
      [
        ['İşletme faaliyetlerinden net nakit', 5],
        ['Yatırım faaliyetleri', 7],
      ],
      'Nakit akış tablosu tanındı (nakit akış kalıbı (2 bölüm etiketi)).',
    ],
    ['NAKIT', [['İşletme faaliyetleri'], ['Yatırım faaliyetleri']], 'bölüm tutarları okunamadı'],
    ['SMM', [['Direkt ilk madde'], ['Direkt işçilik'], ['Genel üretim maliyeti']], '620/621/622'],
    [
      'BILINMIYOR',
      [['Borç', 'Alacak'], ...['100', '102', '120', '320', '500'].map((code) => [code, 5])],
      'mizan kalıbı (borç/alacak başlığı + 5 kodlu satır)',
    ],
    ['BILINMIYOR', [], 'tanınamadı'],
  ])('%s has no lines', (detectedKind, rows, message) => {
    const outcome = parseRows(rows, { format: 'csv' });
    expect(outcome).toMatchObject({ ok: false, detectedKind, result: null, checks: [] });
    expect(outcome.message).toContain(message);
  });
});

describe('texts', () => {
  // The first amount of a row belongs to 2024, the second to 2025. The declared profit of 100 fits
  // the second column alone: 900 - 800 = 100, and 200 + 400 = 500 + 100. The earlier column
  // balances too, with 400 on both sides, so balance by itself doesn't tell the periods apart.
  const RETURN = `KURUMLAR VERGİSİ BEYANNAMESİ 01.01.2025 - 31.12.2025
Ticari Bilanço Karı 100,00
Önceki Dönem (2024) Cari Dönem (2025)
I. DÖNEN VARLIKLAR 400,00 600,00
1. Kasa 100,00 200,00
3. Bankalar 300,00 400,00
V. ÖZ KAYNAKLAR 400,00 600,00
1. Sermaye 400,00 500,00
1. Dönem Net Karı 0,00 100,00
A. Brüt Satışlar 0,00 900,00
D. Satışların Maliyeti (-) 0,00 800,00`;

  test('a return is read with the period that agrees with its result, the other one beside it', () => {
    const outcome = parseText(RETURN, { companyNaceCode: null });
    expect(outcome).toMatchObject({ ok: true, detectedKind: 'BEYANNAME', beyannameMeta: { usedYear: 2025 } });
    expect(linesOf(outcome)).toEqual([
      '1 100 200/0',
      '2 102 400/0',
      '3 500 0/500',
      '4 590 0/100',
      '5 600 0/900',
      '6 620 800/0',
      '7 690 100/0',
    ]);
    // Columns are counted from 1, and target is the declared profit that the chosen column has to
    // reach.
    expect(outcome.calibration).toMatchObject({ currentColumn: 2, target: D(100) });
    expect(outcome.previousLines).toHaveLength(4);
    expect(outcome.previousLabel).toBe('2024 (beyannamedeki önceki dönem kolonu)');
    expect(failedChecks(outcome)).toEqual([]);
  });

  test('the current period may be printed first', () => {
    // Swaps the amounts at the end of the rows but leaves the headings, which still name the
    // earlier period first. The declared profit therefore outweighs the headings.
    const swapped = RETURN.replace(/(\S+,00) (\S+,00)$/gm, '$2 $1');
    expect(parseText(swapped, {}).calibration).toMatchObject({ currentColumn: 1 });
  });

  test('without a declared result the headings tell the current period, however well the other adds up', () => {
    // Without the word for profit no declared result is found, and the capital of 490 leaves the
    // current column 10 short: 590 against 600. The earlier column still balances, yet the
    // headings decide.
    const misread = RETURN.replace('Ticari Bilanço Karı', 'Ticari').replace('400,00 500,00', '400,00 490,00');
    expect(parseText(misread, {}).calibration).toMatchObject({ currentColumn: 2, target: null });
  });

  test('a text without statements: too short for a text layer, or read by OCR in vain', () => {
    // Asking for OCR makes sense once. When the text already comes from it, needsOcr must be
    // false, or the user would be sent round in a circle; the message then asks for a clearer
    // scan.
    expect(parseText('Sayfa 1', {})).toMatchObject({ ok: false, needsOcr: true });
    const unreadable = parseText('KURUMLAR VERGİSİ BEYANNAMESİ\nDönem 2025', { ocr: true });
    expect(unreadable).toMatchObject({ ok: false, needsOcr: false, beyannameMeta: { usedYear: 2025 } });
    expect(unreadable.message).toContain('Daha net bir tarama');
    const vat = parseText('KATMA DEĞER VERGİSİ BEYANNAMESİ\nMatrah Toplamı 10,00', { ocr: true });
    expect(vat.message).toContain('türü “Beyanname” olarak seçilip');
  });

  test('Roman numerals that OCR took for small letters still head their part; items keep their numbers', () => {
    const scan = [
      'KURUMLAR VERGİSİ BEYANNAMESİ',
      'Dönem 2025',
      'TEK DÜZEN HESAP PLANINA UYGUN BİLANÇO',
      'AKTİF',
      'I. DÖNEN VARLIKLAR 300,00',
      'A. Hazır Değerler 200,00',
      '1. Kasa 200,00',
      'E. Stoklar 100,00',
      '4. Ticari Mallar 100,00',
      'Il. DURAN VARLIKLAR 500,00',
      'D. Maddi Duran Varlıklar 500,00',
      '6. Demirbaşlar 500,00',
      'PASİF',
      'lII. KISA VADELİ YABANCI KAYNAKLAR 300,00',
      'B. Ticari Borçlar 300,00',
      '1. Satıcılar 300,00',
      'V. ÖZ KAYNAKLAR 500,00',
      'A. Ödenmiş Sermaye 500,00',
      '1. Sermaye 500,00',
    ].join('\n');
    const codes = parseText(scan, { ocr: true }).result?.lines.map(({ accountCode }) => accountCode);
    expect(codes).toEqual(['100', '153', '255', '320', '500']);
  });

  test('a printout read by OCR says so', () => {
    const items = ['1-100 Kasa', '1-102 Bankalar', '1-120 Alıcılar', '1-153 Mallar', '2-255 Demirbaşlar'];
    const sources = ['3-320 Satıcılar', '5-500 Sermaye', '5-570 Kârlar', '5-540 Yedekler', '5-590 Kâr'];
    // Ten items of 5,00, five on each side, so the sides agree at 25. The code follows a class
    // digit and a hyphen.
    const outcome = parseText(
      ['İŞLETME BİLANÇOSU', ...[...items, ...sources].map((item) => `${item} 5,00`)].join('\n'),
      { ocr: true },
    );
    expect(outcome).toMatchObject({ ok: true, detectedKind: 'BILANCO_CIKTISI', sourceInfo: { ocr: true } });
    expect(outcome.sourceInfo?.docNote).toContain('OCR ile okundu');
  });
});

describe('typed rows', () => {
  const row = (accountCode: string, debitBalance: string | number | null, creditBalance: string | null) => ({
    accountCode,
    accountName: '',
    debitBalance,
    creditBalance,
  });

  test('are closed by the balancing entry when they hold the result of the period twice', () => {
    // The spaces around the code are dropped. These two rows already balance at 1.000, so no entry
    // is added.
    const open = [row(' 100 ', '1.000,00', ''), row('600', null, '1.000,00')];
    expect(linesOf(parseManualEntry(open))).toEqual(['1 100 1000/0', '2 600 0/1000']);
    const outcome = parseManualEntry([...open, row('590', null, '1.000,00')]);
    // The sales of 1.000 and the profit on 590 are the same money, which makes the credits 2.000
    // against 1.000. The entry on 690 restores the balance and here takes the next row number.
    expect(linesOf(outcome)?.slice(2)).toEqual(['3 590 0/1000', '4 690 1000/0']);
    expect(outcome.result?.lines[3]?.accountName).toBe('Dönem sonucu (dengeleme kaydı — Elle giriş)');
  });

  test('give no line when they hold an error', () => {
    const outcome = parseManualEntry([row('12345', 1, null), row('100', 'x', 'y')]);
    expect(outcome).toMatchObject({ ok: false, detectedKind: 'ELLE' });
    expect(outcome.message).toContain('0 satır');
    // Errors name the typed row, counted from 1. One row can give two of them, as both of its
    // amounts are read even when the first fails.
    expect(outcome.result?.parseErrors).toEqual([
      { rowNo: 1, message: 'Hesap kodu 1-4 haneli rakam olmalıdır ("12345").' },
      { rowNo: 2, message: 'Borç: Sayı olarak okunamadı: "x"' },
      { rowNo: 2, message: 'Alacak: Sayı olarak okunamadı: "y"' },
    ]);
  });
});

test('class and group totals are told in one sentence and are no lost rows', () => {
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
    ['1', 'Dönen Varlıklar', 900, 0],
    ['10', 'Hazır Değerler', 900, 0],
    ['100', 'Kasa', 900, 0],
    ['500', 'Sermaye', 0, 900],
  ];
  // The class and group rows repeat the 900 of the cash account. They are left out of the lines
  // but are not counted as skipped, which would look like lost data.
  const { sourceInfo, checks } = parseRows(rows, { format: 'csv' });
  expect(sourceInfo?.skippedRowCount).toBe(0);
  expect(checks.filter(({ severity }) => severity === 'INFO').map(({ message }) => message)).toEqual([
    '2 sınıf ve grup toplamı satırı tanındı; hesaplar ikinci kez sayılmadı.',
  ]);
});

// The last title names an amount of capital, not a unit, and must not scale the table by a
// thousand. The expected text is what the warning puts in its curly quotes.
test.each([
  ['(Tutarlar Bin TL olarak gösterilmiştir.)', 'Bin TL'],
  ['Birim: MİLYON TL', 'Milyon TL'],
  ['(000 TL)', 'Bin TL'],
  ['Sermayesi 500 bin TL', undefined],
])('the unit of the amounts: %s', (title, scale) => {
  const rows = [[title], ['Hesap Kodu', 'Borç Bakiyesi'], ['100', 5]];
  expect(parseRows(rows, { format: 'xlsx' }).unitWarning?.match(/“(.*)”/)?.[1]).toBe(scale);
});

// A heading in the columns outweighs the title: amounts headed in lira need no question although
// the title says EUR. A local currency named beside a reporting currency settles it as well, and a
// company name that begins with "Euro" is no currency. Cases without headings of their own get the
// plain ones in the test body.
test.each<[string, Row, Row[], string | null]>([
  ['titled', ['Mizan (EUR)'], [], 'EUR'],
  ['titled in words', ['Raporlama Dövizi', 'Euro'], [], 'EUR'],
  ['titled beside its group’s currency', ['Para Birimi: Yerel', 'Raporlama Dövizi: USD'], [], null],
  ['of a name that sounds so', ['Euro Cam A.Ş.'], [], null],
  ['headed', [], [['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi (USD)', 'Alacak Bakiyesi (USD)']], 'USD'],
  [
    'headed in lira',
    ['Mizan (EUR)'],
    [['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi (TL)', 'Alacak Bakiyesi (TL)']],
    null,
  ],
])(
  'a trial balance %s is asked about where its amounts are in another currency',
  (_, title, [heading], currency) => {
    const rows: Row[] = [
      title,
      heading ?? ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', 'Alacak Bakiyesi'],
      ['100', 'Kasa', '900,00', ''],
      ['500', 'Sermaye', '', '900,00'],
    ];
    const asked = parseRows(rows, { format: 'xlsx' });
    expect([asked.result?.lines.length, asked.questions[0]?.options[0]?.value ?? null]).toEqual([
      2,
      currency,
    ]);
    // The answer goes back under the key of the question; once it is there, the question must not
    // be asked again.
    const answered = parseRows(rows, { format: 'xlsx', answers: { 'para-birimi': currency ?? '' } });
    expect(answered.questions).toEqual([]);
    const named = parseRows(rows, { format: 'xlsx', filename: 'Mizan EURO.xlsx' });
    // A file name counts as a sign too, but not against rows that name the lira or the local
    // currency. Where the title already asks, there is still one question, not two.
    expect(named.questions).toHaveLength(/TL|Yerel/.test(rows.join()) ? 0 : 1);
    // Nothing but its company's card tells of another currency.
    const { questions } = parseRows(rows, { format: 'xlsx', companyCurrency: 'GBP' });
    expect(questions).toHaveLength(/TL|Yerel/.test(rows.join()) ? 0 : 1);
  },
);

// The currency may follow the number or stand before it as a sign. It must not keep the amount
// from being read: both lines are there, beside the question.
test.each(['900,00 EUR', '€900,00'])('an account with %s is asked about', (amount) => {
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', 'Alacak Bakiyesi'],
    ['100', 'Kasa', amount, ''],
    ['500', 'Sermaye', '', amount],
  ];
  expect(parseRows(rows, { format: 'xlsx' })).toMatchObject({
    result: { lines: { length: 2 } },
    questions: [{ options: [{ value: 'EUR' }] }],
  });
});

test('an English trial balance under its title is read as one', () => {
  const rows: Row[] = [
    ['Trial Balance'],
    ['Account', 'Name', 'Debit', 'Credit'],
    ['100', 'Cash', '100,00', ''],
    ['102', 'Banks', '300,00', ''],
    ['120', 'Customers', '600,00', ''],
    ['320', 'Suppliers', '', '400,00'],
    ['500', 'Capital', '', '600,00'],
  ];
  const { detectedKind, questions } = parseRows(rows, { format: 'xlsx' });
  expect([detectedKind, questions]).toEqual(['MIZAN', []]);
});
