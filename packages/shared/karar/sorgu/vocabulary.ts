// The words that a question may hold, in the form that `normalizeQueryText` gives them.
import { defined } from '../../money/defined.ts';
import { MONTH_NAMES } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';

/**
 * Gives every list the same description and start date; readers get the list itself through
 * `.value`.
 */
const words = <Value>(value: Value) => defined(value, 'Finans sorgusunun söz varlığı.', '2026-01-01');

export const FINANCE_QUERY_MAX_LENGTH = 200;
export const MAX_QUERY_LENGTH = words(FINANCE_QUERY_MAX_LENGTH);
/**
 * Two characters admit codes such as "AY" and "30"; a code of one character is never an alias.
 */
export const EXACT_MIN_LENGTH = 2;
/**
 * Measured on the joined text: the beginning "t c" of a bank's name has three characters and is
 * dropped, "t c ziraat" is kept.
 */
export const DERIVED_MIN_LENGTH = 4;

export const QUERY_KINDS = ['odeme', 'taksit', 'cek', 'teminat'] as const;
export type QueryKind = (typeof QUERY_KINDS)[number];

export const QUERY_KIND_LABELS: Readonly<Record<QueryKind, string>> = {
  odeme: 'Ödemeler',
  taksit: 'Taksitler',
  cek: 'Çekler',
  teminat: 'Teminatlar',
};

/**
 * Finer than the kinds, as cheques are split by direction and received and written ones must not
 * be summed together. The order is that of the totals.
 */
export const QUERY_GROUPS = ['odeme', 'taksit', 'teminat', 'cek_alinan', 'cek_yazilan'] as const;
export type QueryGroup = (typeof QUERY_GROUPS)[number];

/**
 * "tam" means that everything was understood, "kismi" that something was left aside or a name was
 * ambiguous, "desteklenmiyor" that there is no answer.
 */
export const QUERY_STATUSES = ['tam', 'kismi', 'desteklenmiyor'] as const;
export const RECOGNIZED_TYPES = ['sirket', 'banka', 'para_birimi', 'donem', 'kayit_turu'] as const;

export const SUPPORTED_QUERY_PATTERNS = words([
  {
    pattern: '[dönem] [kayıt türü]',
    description: 'Bugün, bu ay, gelecek ay veya adıyla bir ay.',
    example: 'Bu ayki ödemeler',
  },
  {
    pattern: '[sayı] gün içinde [kayıt türü]',
    description: 'Bugünden başlayarak verilen gün sayısı içinde vadesi gelenler.',
    example: '30 gün içinde vadesi gelen çekler',
  },
  {
    pattern: 'geciken [kayıt türü]',
    description: 'Vadesi bugünden önce olan açık kayıtlar.',
    example: 'Geciken taksitler',
  },
  {
    pattern: '[şirket] [banka] [para birimi] [dönem] [kayıt türü]',
    description: 'Şirket ve banka adı, kısa adı ya da para birimi sonucu daraltır; sıra önemli değildir.',
    example: 'Martta dolar taksitleri',
  },
]);

type WordMap<Meaning> = Readonly<Partial<Record<string, Meaning>>>;

/**
 * Symbols become words before the text is folded, since folding would strip them: "$" turns into
 * "dolar", which the next map reads as USD. A symbol that isn't listed becomes a space.
 */
export const QUERY_CURRENCY_SYMBOLS = words<WordMap<string>>({
  '₺': 'tl',
  $: 'dolar',
  '€': 'euro',
  '£': 'sterlin',
});

/**
 * As a single word these mean the currency even in capitals, so a firm can't be called by such a
 * code alone.
 */
export const QUERY_CURRENCY_WORDS = words<WordMap<string>>({
  tl: 'TRY',
  try: 'TRY',
  lira: 'TRY',
  dolar: 'USD',
  usd: 'USD',
  euro: 'EUR',
  avro: 'EUR',
  eur: 'EUR',
  sterlin: 'GBP',
  gbp: 'GBP',
  frank: 'CHF',
  chf: 'CHF',
});

/**
 * "taksid" and "mektub" are the softened stems: "taksidi" doesn't begin with "taksit", so `stemOf`
 * needs a key of its own. "borc" needs no second form, because folding has already made ç a c.
 */
export const QUERY_KIND_WORDS = words<WordMap<QueryKind>>({
  taksit: 'taksit',
  taksid: 'taksit',
  cek: 'cek',
  teminat: 'teminat',
  mektup: 'teminat',
  mektub: 'teminat',
  ipotek: 'teminat',
  odeme: 'odeme',
  odenecek: 'odeme',
  borc: 'odeme',
});

/** Which cheques are meant; beside other records these words tell nothing. */
export const QUERY_CHEQUE_WORDS = words<WordMap<'cek_alinan' | 'cek_yazilan'>>({
  alinan: 'cek_alinan',
  aldigimiz: 'cek_alinan',
  musteri: 'cek_alinan',
  yazilan: 'cek_yazilan',
  yazdigimiz: 'cek_yazilan',
  verilen: 'cek_yazilan',
  verdigimiz: 'cek_yazilan',
});

/**
 * The position gives the month's number in `takePeriod`, so the names must run from January to
 * December.
 */
export const QUERY_MONTHS = words(MONTH_NAMES.map((name) => ({ key: foldChars(name), name })));
/**
 * "bugunku" is listed because the endings that `stemOf` knows include "ki" but not "ku".
 */
export const QUERY_TODAY_WORDS = words(['bugun', 'bugunku']);
export const QUERY_DAY_UNIT_WORDS = words(['gun']);
/**
 * The phrases are compared with stems, word by word. "gecen" means overdue only after "vadesi";
 * alone it is an unsupported word.
 */
export const QUERY_OVERDUE_PHRASES = words([
  ['vadesi', 'gecmis'],
  ['vadesi', 'gecen'],
  ['geciken'],
  ['gecikmis'],
  ['gecikmede'],
]);
export const QUERY_THIS_MONTH_PHRASES = words([['bu', 'ay']]);
export const QUERY_NEXT_MONTH_PHRASES = words([
  ['gelecek', 'ay'],
  ['onumuzdeki', 'ay'],
]);

/**
 * These count as understood without narrowing the result, in inflected forms, too. Some have a
 * meaning that must be read before they are taken: "ve" separates periods and kinds, "gelecek"
 * belongs to "gelecek ay", and "kredi" limits payments to loans.
 */
export const QUERY_STOP_WORDS = words([
  've',
  'ile',
  'icin',
  'icinde',
  'olan',
  'gelen',
  'dolan',
  'gelecek',
  'onumuzdeki',
  'yaklasan',
  'vade',
  'ay',
  'ait',
  'hangi',
  'ne',
  'nedir',
  'neler',
  'kac',
  'var',
  'mi',
  'mu',
  'tum',
  'butun',
  'toplam',
  'goster',
  'listele',
  'banka',
  'sirket',
  'kredi',
  'turk',
  'cinsinden',
  'acik',
]);

/**
 * Words that share a message also share its constant: equal messages are merged, so "maaş" and
 * "vergi" in one question give a single refusal.
 */
const ONLY_OPEN = 'Sorgu yalnız açık kayıtları arar; yapılmış ödemeler ve geçmiş dönemler aranmaz.';
const NO_CONDITIONS = 'Sorgu hariç tutmayı ve tutar koşullarını desteklemiyor.';
const NO_BOUNDS =
  'Sorgu "kadar", "itibaren", "önce" ve "sonra" ile verilen sınırları desteklemiyor; ayın adını veya "30 gün" gibi bir süre yazın.';
const NO_SUCH_PERIOD =
  'Sorgu hafta ve yılları tanımıyor; ayın adını, "bugün" veya "7 gün" gibi bir süre yazın.';
const ONE_MONTH =
  'Sorgu birden çok ayı birlikte aramaz; bir ayın adını, "gelecek ay" veya "90 gün" gibi bir süre yazın.';
const OTHER_RECORDS =
  'Sorgu yalnız kredi ödemesi, taksit, çek ve teminat vadelerini arar; maaş, vergi ve kira gibi planlanan ödemeler nakit planındadır.';
const NOTES = 'Senetler ayrıca aranmaz; ödeyeceğiniz senetler yazılan çeklerle birlikte listelenir.';

/** Answering without one of these would answer another question. */
export const QUERY_UNSUPPORTED_WORDS = words<WordMap<string>>({
  odenen: ONLY_OPEN,
  odenmis: ONLY_OPEN,
  gecen: ONLY_OPEN,
  son: ONLY_OPEN,
  dun: ONLY_OPEN,
  haric: NO_CONDITIONS,
  disinda: NO_CONDITIONS,
  uzeri: NO_CONDITIONS,
  altinda: NO_CONDITIONS,
  olmayan: NO_CONDITIONS,
  degil: NO_CONDITIONS,
  ust: NO_CONDITIONS,
  fazla: NO_CONDITIONS,
  kadar: NO_BOUNDS,
  itibaren: NO_BOUNDS,
  once: NO_BOUNDS,
  sonra: NO_BOUNDS,
  yarin: NO_SUCH_PERIOD,
  hafta: NO_SUCH_PERIOD,
  yil: NO_SUCH_PERIOD,
  aylar: ONE_MONTH,
  bakiye: OTHER_RECORDS,
  limit: OTHER_RECORDS,
  faiz: OTHER_RECORDS,
  tahsilat: OTHER_RECORDS,
  fatura: OTHER_RECORDS,
  alacak: OTHER_RECORDS,
  senet: NOTES,
  sened: NOTES,
  maas: OTHER_RECORDS,
  ucret: OTHER_RECORDS,
  kira: OTHER_RECORDS,
  vergi: OTHER_RECORDS,
  kdv: OTHER_RECORDS,
  sgk: OTHER_RECORDS,
});

/**
 * "t" and "c" are here because "T.C." is split at its dots. These words are dropped only from
 * derived names; the exact ones keep them.
 */
export const QUERY_GENERIC_NAME_WORDS = words([
  'turkiye',
  'turk',
  't',
  'c',
  'bank',
  'bankasi',
  'katilim',
  've',
  'sanayi',
  'ticaret',
  'holding',
  'grup',
]);

/**
 * The first match is cut off, so "t a s" must stand before "a s", or a lone "t" would remain.
 * "A.Ş." arrives as two tokens and "AŞ" as one, hence both forms.
 */
export const QUERY_COMPANY_SUFFIXES = words([
  ['t', 'a', 's'],
  ['t', 'a', 'o'],
  ['a', 's'],
  ['as'],
  ['anonim', 'sirketi'],
  ['limited', 'sirketi'],
  ['ltd', 'sti'],
  ['ltd'],
  ['sanayi', 've', 'ticaret'],
  ['san', 've', 'tic'],
  ['san', 'tic'],
]);

/**
 * Serves two ends: these words are the stems to which a question is reduced, and no derived name
 * may equal one of them. The words of each phrase must be included, or "ayki" wouldn't become the
 * "ay" of "bu ay". "vadesi" is needed beside "vade" as well: the longest stem wins, and cut down
 * to "vade" it would no longer match "vadesi geçen".
 */
export const reservedWords = (): Set<string> =>
  new Set([
    ...QUERY_MONTHS.value.map(({ key }) => key),
    ...[QUERY_CURRENCY_WORDS, QUERY_KIND_WORDS, QUERY_CHEQUE_WORDS, QUERY_UNSUPPORTED_WORDS].flatMap(
      ({ value }) => Object.keys(value),
    ),
    ...QUERY_STOP_WORDS.value,
    ...QUERY_TODAY_WORDS.value,
    ...QUERY_DAY_UNIT_WORDS.value,
    ...[
      ...QUERY_OVERDUE_PHRASES.value,
      ...QUERY_THIS_MONTH_PHRASES.value,
      ...QUERY_NEXT_MONTH_PHRASES.value,
    ].flat(),
  ]);

/** "constructor" is no word of ours. */
export const meaningOf = <Meaning>(map: WordMap<Meaning>, word: string): Meaning | undefined =>
  Object.hasOwn(map, word) ? map[word] : undefined;
