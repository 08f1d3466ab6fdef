import { type Decimal, HUNDRED, ONE, ZERO } from '../../../../money/decimal.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText, readNumber, withoutRateWords } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import type { NumberCell } from '../../../../text/number-cell.ts';
import type { BookDocumentType, BookEntryKind, ExpenseCategory } from '../../entries.ts';
import { lowersNoProfit } from '../../fines.ts';

export type SynonymTable<Code extends string> = readonly (readonly [Code, readonly string[]])[];

/** Shorter ones occur within other words. */
const LONGEST_EXACT_ONLY = 2;

/** They begin like fees ("harç"), what a bank costs, and a car ("araç"). */
const SOUNDS_ALIKE = /\b(?:harc(?:lik|ama|anan|adi)\w*|banka(?:ya|dan)|aracili[kg]\w*)\b/g;

/** As long as no list has more texts. */
const MOST_KEPT = 30_000;
/** For each table the row that a text names; -1 where it names none. */
const lastNamed = new WeakMap<SynonymTable<string>, Map<string, number>>();

function rowNamed(table: SynonymTable<string>, text: string): number {
  const others = text.replace(SOUNDS_ALIKE, '');
  const searched = (synonym: string) => (synonym.replace(SOUNDS_ALIKE, '') ? others : text);
  const rowWith = (test: (synonym: string) => boolean) =>
    table.findIndex(([, synonyms]) => synonyms.some(test));
  const same = rowWith((synonym) => synonym === text);
  return same < 0
    ? rowWith((synonym) => synonym.length > LONGEST_EXACT_ONLY && searched(synonym).includes(synonym))
    : same;
}

/** The code that a cell names; a more special one stands before the one whose word it contains. */
export function synonymLookup<Code extends string>(table: SynonymTable<Code>, cell: Cell): Code | null {
  const text = normalizeImportText(cell);
  if (!text) return null;
  const named = lastNamed.get(table) ?? new Map<string, number>();
  if (!named.size || named.size >= MOST_KEPT) {
    named.clear();
    lastNamed.set(table, named);
  }
  const row = named.get(text) ?? rowNamed(table, text);
  named.set(text, row);
  return table[row]?.[0] ?? null;
}

const KIND_SYNONYMS: SynonymTable<BookEntryKind> = [
  [
    'kkeg',
    [
      'kkeg',
      'k k e g',
      'kabul edilmeyen',
      'kabul edilmez',
      'indirilemeyen',
      'indirilemeyecek',
      'indirilmeyecek',
      'gvk md 41',
      'gvk 41',
    ],
  ],
  ['gelir', ['demirbas satis', 'sabit kiymet satis', 'duran varlik satis', 'iktisadi kiymet satis']],
  // Others' dues are received.
  ['gider', ['oda aidat', 'odasi aidat', 'durak aidat', 'baro aidat']],
  [
    'gider',
    ['satis gider', 'satis maliyet', 'hizmet alis', 'hizmet alim', 'hizmet faturasi alinan', 'alinan hizmet'],
  ],
  [
    'gelir',
    [
      'hizmet faturasi verilen',
      'verilen hizmet',
      'alinan kira',
      'alinan bagis',
      'karsi vekalet',
      'sgk fatura',
      'sgk recete',
      'recete sgk',
      'recete bedel',
      'kurum recete',
      'sgk hakedis',
    ],
  ],
  ['demirbas', ['demirbas', 'sabit kiymet', 'duran varlik', 'iktisadi kiymet', 'amortismana tabi']],
  ['emtia_satis', ['satis', 'emtia satis', 'mal satis', 'sales return', 'sales refund']],
  [
    'emtia_alis',
    [
      'alis',
      'alimi',
      'alimlar',
      'alim tutar',
      'alim bedel',
      'alim fiyat',
      'emtia alis',
      'mal alis',
      'mal alim',
      'satin alinan mal',
      'satin alinan emtia',
      'purchase return',
      'purchase refund',
      'ticari mal',
    ],
  ],
  ['gider', ['gider', 'masraf', 'maliyet', 'harcama', 'harcamalar', 'harcanan', 'harcadi', 'maas']],
  ['gelir', ['gelir', 'hasilat', 'aidat', 'odenti', 'bagis']],
  ['emtia_satis', ['giden', 'verilen', 'kesilen', 'z raporu', 'perakende']],
  [
    'emtia_alis',
    ['gelen', 'alinan', 'alim fatura', 'alim iade', 'satin alma', 'satinalma', 'mustahsil makbuzu'],
  ],
];

/** Papers, money and ways to pay go with what was sold. */
const PLAIN_HEAD =
  /^(?:fatura|fis|makbuz|belge|rapor|evrak|kayit|kaydi|islem|tutar|bedel|toplam|deger|fiyat|ucret|para|hizmet|satis|gelir|hasilat|ciro|kazanc|kari$|zarar|tahsilat|odeme|matrah|kart|banka|hesa[bp]|iade|iskonto|indirim|fark|irsaliye)/;
/** Of two nouns the last says what it is: a "satış primi" is no sale. */
const OF_SALES = /\b(?:satis|gelir|hasilat|ciro)(?: \w+)* (\w+[iu])$/;

/** A folded heading that ends in a word for costs. */
export const COST_NAMED =
  /\b(?:(?:gider|masraf|maliyet)\w*|al[iı][sm][iı]?(?:lari)?)(?: (?:tutari|bedeli))?$/;

/** The kind of entry that a text names. */
export function kindNamed(cell: Cell): BookEntryKind | null {
  if (lowersNoProfit(cell)) return 'kkeg';
  const [, head] = OF_SALES.exec(normalizeImportText(cell)) ?? [];
  return synonymLookup(KIND_SYNONYMS, head && !PLAIN_HEAD.test(head) ? head : cell);
}

/** "Satıştan iade" lowers the sales, "alıştan iade" the purchases. */
export const isReturn = (cell: Cell): boolean =>
  /\b(satis|alis|alim|satin ?alma)\w* iade|\biade (satis|alis|alim)|^(sales?|purchase) (return|refund)/.test(
    normalizeImportText(cell),
  );

/**
 * The kind of entry that a category tells: "Gider türü" may say goods or what can't be deducted. The upkeep of fixed
 * assets and the purchase of office supplies are expenses like others.
 */
export function kindOfCategory(cell: Cell): BookEntryKind | null {
  const kind = kindNamed(cell);
  // What is "amortismana tabi" isn't its yearly share yet.
  const named = normalizeImportText(cell).replace('amortismana tabi', '');
  const category = synonymLookup(CATEGORY_SYNONYMS, named);
  return kind === 'kkeg' || !category || category === 'diger' ? kind : null;
}

export const DOCUMENT_SYNONYMS: SynonymTable<BookDocumentType> = [
  ['e_fatura', ['e fatura', 'efatura']],
  ['e_arsiv', ['e arsiv', 'earsiv']],
  ['e_smm', ['e smm', 'esmm', 'e serbest meslek makbuzu']],
  ['smm', ['smm', 'serbest meslek makbuzu']],
  ['gider_pusulasi', ['gider pusulasi']],
  ['mustahsil_makbuzu', ['mustahsil makbuzu', 'mustahsil']],
  ['perakende_fis', ['perakende', 'yazar kasa', 'okc', 'fis']],
  ['banka_dekontu', ['dekont']],
  ['fatura', ['fatura']],
  ['diger', ['diger']],
];

export const CATEGORY_SYNONYMS: SynonymTable<ExpenseCategory> = [
  ['kira', ['kira']],
  // Banks still write the institution's former name.
  [
    'sgk',
    [
      'sgk',
      'ssk',
      'sosyal guvenlik',
      'sosyal sigorta',
      'issizlik sigorta',
      'sigorta primi',
      'bagkur',
      'bag kur',
    ],
  ],
  // "Muhasebe ücreti" is paid to an adviser.
  ['danismanlik', ['musavir', 'danisman', 'muhasebe', 'smmm']],
  // Of wages a list may tell how they were paid.
  [
    'personel',
    ['personel', 'maas', 'yevmiye', 'iscilik', 'ucret banka', 'ucretler banka', 'ucretleri banka'],
  ],
  [
    'enerji_iletisim',
    [
      'elektrik',
      'su',
      'su gider',
      'su fatura',
      'dogalgaz',
      'isinma',
      'isitma',
      'aydinlatma',
      'enerji',
      'telefon',
      'internet',
      'iletisim',
      'haberlesme',
    ],
  ],
  [
    'tasit',
    [
      'tasit',
      'akaryakit',
      'yakit',
      'mazot',
      'motorin',
      'benzin',
      'lpg',
      'otogaz',
      'hgs',
      'gecis ucret',
      'arac',
    ],
  ],
  ['seyahat', ['seyahat', 'konaklama', 'yol gideri']],
  ['malzeme', ['malzeme', 'kirtasiye']],
  ['bakim_onarim', ['bakim', 'onarim', 'tamir']],
  ['sigorta', ['sigorta']],
  ['vergi_harc', ['vergi', 'harc', 'resim']],
  [
    'finansman',
    [
      'faiz',
      'banka',
      'komisyon',
      'finansman',
      'hesap isletim',
      'hesap ucret',
      'islem ucret',
      'kart ucret',
      'havale ucret',
      'eft ucret',
      'fast ucret',
      'swift ucret',
    ],
  ],
  ['amortisman', ['amortisman']],
  ['diger', ['diger', 'katilim ucret', 'kargo ucret', 'nakliye ucret', 'noter ucret', 'otopark ucret']],
  // What is paid for a thing or a service is called so, too.
  ['personel', ['ucret']],
];

const MAY_BE_PREMIUMS: readonly (ExpenseCategory | null)[] = [null, 'diger', 'sigorta'];

/** The cost that an entry's text names: the state's premiums in whatever way a bank writes them ("S.S.K. PRİM"). */
export function costNamed(cell: Cell): ExpenseCategory | null {
  const category = synonymLookup(CATEGORY_SYNONYMS, cell);
  return MAY_BE_PREMIUMS.includes(category) && taxesNamedIn(cellText(cell)).has('sgkprimi')
    ? 'sgk'
    : category;
}

interface NamedCost {
  description: string;
  counterparty?: string | null;
  vatMinor: number;
}

/** Banks charge no VAT on their commission (KDVK md. 17/4), a marketplace, a courier or an agent does. */
const isNoBanks = (folded: string, vatMinor: number): boolean =>
  vatMinor !== 0 &&
  synonymLookup(CATEGORY_SYNONYMS, folded.replace(/\bkomisyon\w*/, '')) !== 'finansman' &&
  !/\b(?:pos|kart\w*|kredi\w*)\b/.test(folded);

/** What is paid about a rent, and not for it: "Kira sözleşmesi damga vergisi", "Kira ihtarnamesi", "Kira komisyonu". */
const ABOUT_RENT =
  /\bkira\w* (?:\w+ )*?(?:sozlesmesi|sozlesme (?=noter|damga)|ihtar\w*|davasi|tespiti?|tahliye\w*|komisyonu?|damga|noter)\b/;

/** What a cost's words tell of it. A mere "ücret" is a wage, unless it has VAT or goes to an adviser or a bank. */
export function costCategoryOf({
  description,
  counterparty = null,
  vatMinor,
}: NamedCost): ExpenseCategory | null {
  const category = costNamed(description);
  const folded = normalizeImportText(description);
  if (category === 'kira' && ABOUT_RENT.test(folded))
    return (
      costCategoryOf({
        description: folded.replace(/\bkira\w*|\bkomisyon\w*/g, ''),
        counterparty,
        vatMinor,
      }) ?? 'diger'
    );
  if (category === 'finansman' && isNoBanks(folded, vatMinor)) return 'diger';
  const others = folded.replace('ucret', '');
  if (category !== 'personel' || synonymLookup(CATEGORY_SYNONYMS, others) === category) return category;
  const ofParty = synonymLookup(CATEGORY_SYNONYMS, counterparty);
  if (ofParty === 'danismanlik' || ofParty === 'finansman') return ofParty;
  return vatMinor ? 'diger' : 'personel';
}

const GOODS: readonly (ExpenseCategory | null)[] = [null, 'diger', 'malzeme'];

/** Rent, power, insurance and an adviser's fee are bills, and no things that somebody has bought. */
export const mayBeGoods = (description: string): boolean =>
  GOODS.includes(costCategoryOf({ description, vatMinor: 0 }));

export const numberIn = (row: Row, column: number): Decimal => readNumber(row[column] ?? null).value ?? ZERO;

/** A fraction. As where users type a rate, only a value below one without a percent sign is one already. */
export function readRate(cell: Cell): NumberCell {
  const text = withoutRateWords(cell);
  const { value, error } = readNumber(text);
  if (!value) return error === undefined ? { value } : { value, error };
  const isPercentage = /%|y.zde/i.test(cellText(cell));
  const rate = isPercentage || value.gte(ONE) ? value.div(HUNDRED) : value;
  return rate.isNegative() || rate.gt(ONE)
    ? { value: null, error: 'Oran 0 ile 100 arasında olmalıdır.' }
    : { value: rate };
}
