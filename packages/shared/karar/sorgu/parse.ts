// Reduces a short Turkish question to a filter, and tells what it understood and what it left aside.
import { buildAliases, type Entity, matchEntities, type Names } from './names.ts';
import { type QueryPeriod, takePeriod } from './period.ts';
import { findPhrase, stemOf, type Token, tokenizeWithDisplay } from './tokens.ts';
import {
  meaningOf,
  QUERY_CHEQUE_WORDS,
  QUERY_CURRENCY_WORDS,
  QUERY_DAY_UNIT_WORDS,
  QUERY_KIND_LABELS,
  QUERY_KIND_WORDS,
  QUERY_KINDS,
  type QUERY_STATUSES,
  QUERY_STOP_WORDS,
  QUERY_UNSUPPORTED_WORDS,
  type QueryKind,
  type RECOGNIZED_TYPES,
  reservedWords,
  SUPPORTED_QUERY_PATTERNS,
} from './vocabulary.ts';

/**
 * A `null` field sets no limit. `parseFinanceQuery` never leaves `kinds` empty, because it falls
 * back to "odeme".
 */
export interface QueryFilter {
  companyId: string | null;
  bankId: string | null;
  currency: string | null;
  kinds: QueryKind[];
  /** Only these of the cheques. */
  cheques: 'cek_alinan' | 'cek_yazilan' | null;
  /** Written cheques are payments, too, but not a loan's. */
  loansOnly: boolean;
  period: QueryPeriod | null;
}

interface Recognized {
  type: (typeof RECOGNIZED_TYPES)[number];
  label: string;
}

/**
 * `selectQueryRecords` doesn't need these labels, but both the recognized list and
 * `describeQueryFilter` take them from here, so that the two describe a filter in the same words.
 */
export function kindLabel(
  kind: QueryKind,
  { cheques, loansOnly }: Pick<QueryFilter, 'cheques' | 'loansOnly'>,
): string {
  if (kind === 'odeme' && loansOnly) return 'Kredi ödemeleri';
  if (kind !== 'cek' || !cheques) return QUERY_KIND_LABELS[kind];
  return cheques === 'cek_alinan' ? 'Alınan çekler' : 'Yazılan çekler';
}

const RESERVED = reservedWords();

/** A firm may be called "Mart" or have the code "AY": in capitals amid other words it is meant, else the plain word is. */
const isPlainWord = ({ text, display }: Token, question: string): boolean =>
  RESERVED.has(text) &&
  (meaningOf(QUERY_CURRENCY_WORDS.value, text) !== undefined ||
    /\p{Ll}/u.test(display.replace(/['’].*/, '')) ||
    !/\p{Ll}/u.test(question));

/** Offices number their clients: "30 gün" isn't the firm with the code 30. */
const isCount = (word: Token, next: Token | undefined): boolean =>
  /^\d+$/.test(word.text) && stemOf(next?.text ?? '', new Set(QUERY_DAY_UNIT_WORDS.value)) !== undefined;

const distinct = <T>(values: readonly T[]): T[] => [...new Set(values)];

/** The first company and the first bank; a name that several bear is a reason to stop. */
function takeNames(question: string, tokens: readonly Token[], used: boolean[], names: Names) {
  const aliases = buildAliases(names);
  // Single tokens of all aliases, so that each word of a name can lose its ending separately.
  const known = new Set(aliases.flatMap((alias) => alias.tokens));
  // "Bankasının" holds "bankası", a part of names, but also the plain word "banka".
  const words = tokens.map(({ text }) => {
    // The name's stem replaces the word only when it is longer than the plain word's stem.
    // "bankasinin" gives "bankasi" with 7 letters against "banka" with 5, so it can match a bank.
    // With a company coded "AY", "ayda" gives "ay" on both sides, stays "ayda" and doesn't match
    // the code.
    const name = stemOf(text, known) ?? '';
    return name.length > (stemOf(text, RESERVED)?.length ?? 0) ? name : text;
  });
  const named: Partial<Record<Entity['type'], Entity>> = {};
  const ambiguous: string[] = [];
  const others: string[] = [];
  for (const { start, length, entity, candidates } of matchEntities(words, aliases)) {
    const [word, next] = tokens.slice(start);
    // Skipping before `used.fill` leaves the word free, so the "30" of "30 gün" can still be read
    // as a period. Names of two or more words are not put to this test.
    if (length === 1 && word && (isPlainWord(word, question) || isCount(word, next))) continue;
    // An ambiguous name sets no entity, but its words are still marked below: the message already
    // explains them, and they shouldn't be listed as not understood, too.
    if (candidates.length > 1) {
      const typed = distinct(tokens.slice(start, start + length).map(({ display }) => display)).join(' ');
      const labels = distinct(candidates.map(({ label }) => label)).join(', ');
      ambiguous.push(`"${typed}" birden çok kayda uyuyor: ${labels}. Tam adı veya kodu yazın.`);
    } else if ((named[entity.type] ?? entity).id !== entity.id) others.push(entity.label);
    else named[entity.type] = entity;
    used.fill(true, start, start + length);
  }
  return { ...named, ambiguous, others };
}

export function parseFinanceQuery(question: string, asOf: string, names: Names) {
  const text = question.trim();
  const tokens = tokenizeWithDisplay(text);
  // One flag per token, shared by everything below: `takeNames` and `take` set flags, `free` reads
  // them. What an earlier step marks is out of reach for later ones, so the order of the steps
  // decides how a word is read.
  const used = tokens.map(() => false);
  const { sirket, banka, ambiguous, others } = takeNames(text, tokens, used, names);

  // Stays index for index in line with `tokens` and `used`. A word without a reserved stem is kept
  // as it is.
  const stems = tokens.map((token) => stemOf(token.text, RESERVED) ?? token.text);
  const free = () => stems.filter((_, index) => !used[index]);
  const take = (phrase: readonly string[]) => {
    const start = findPhrase(stems, used, phrase);
    if (start >= 0) used.fill(true, start, start + phrase.length);
    return start >= 0;
  };
  // Only reads; the words stay free until `takeEvery` marks them.
  const meanings = <Meaning>(map: Readonly<Partial<Record<string, Meaning>>>) =>
    distinct(free().flatMap<Meaning>((word) => meaningOf(map, word) ?? []));
  // The filtered list is a snapshot, and each `take` marks one free occurrence, so a word that
  // stands twice is marked twice.
  const takeEvery = (test: (word: string) => unknown) => {
    for (const word of free().filter(test)) take([word]);
  };

  // Elsewhere "kadar" sets a bound: "marta kadar".
  take(['ne', 'kadar']);
  const period = takePeriod({ free, take }, asOf);
  // Ends because every period found has marked at least one token. A later period is reported only
  // if it reaches outside the first; ISO dates compare correctly as text. For "bu ayki ve geciken"
  // the first period ends yesterday and the month ends later, so the month is listed as left out.
  for (let next = period && takePeriod({ free, take }, asOf); next; next = takePeriod({ free, take }, asOf))
    if (next.first < (period?.first ?? '') || next.last > (period?.last ?? '')) others.push(next.label);
  const [currency = null, ...currencies] = meanings(QUERY_CURRENCY_WORDS.value);
  others.push(...currencies);
  const asked = meanings(QUERY_KIND_WORDS.value);
  // In "taksit ödemeleri" the second word names no further kind.
  const specific = QUERY_KINDS.filter((kind) => kind !== 'odeme' && asked.includes(kind));
  // With "ve" in the question "ödeme" is a kind of its own again. Filtering `QUERY_KINDS` gives a
  // fixed order, whatever the order of the words.
  const kinds: QueryKind[] =
    specific.length && !stems.includes('ve') ? specific : QUERY_KINDS.filter((kind) => asked.includes(kind));
  // Without cheques the direction words stay free and end up among the ignored ones, as in "alınan
  // teminatlar".
  const directions = kinds.includes('cek') ? meanings(QUERY_CHEQUE_WORDS.value) : [];
  if (directions.length) takeEvery((word) => meaningOf(QUERY_CHEQUE_WORDS.value, word));
  // Must come before the stop words are taken, since "kredi" is one of them. In "Yapı Kredi" the
  // word is already used by the bank's name and doesn't count.
  const loansOnly = free().includes('kredi');
  // Must come after the period, which may use up "kadar", "itibaren", "yil" or the "gecen" of
  // "vadesi geçen". It must also come before the stop words: "aylar" would be taken there as a
  // plural of "ay", and the refusal would be lost.
  const refusals = [...ambiguous, ...meanings(QUERY_UNSUPPORTED_WORDS.value)];
  takeEvery((word) => meaningOf(QUERY_CURRENCY_WORDS.value, word) || meaningOf(QUERY_KIND_WORDS.value, word));
  takeEvery((word) => QUERY_STOP_WORDS.value.some((stop) => word === stop || stemOf(word, new Set([stop]))));

  // Both directions together restrict nothing, so they give `null`, like none at all.
  const [cheques = null] = directions.length === 1 ? directions : [];
  const told = (type: Recognized['type'], label: string | null | undefined): Recognized[] =>
    label ? [{ type, label }] : [];
  const recognized = [
    ...told('sirket', sirket?.label),
    ...told('banka', banka?.label),
    ...told('para_birimi', currency),
    ...told('donem', period?.label),
    ...kinds.flatMap((kind) => told('kayit_turu', kindLabel(kind, { cheques, loansOnly }))),
  ];
  const ignored = distinct(tokens.filter((_, index) => !used[index]).map(({ display }) => display));
  const answer = (
    status: (typeof QUERY_STATUSES)[number],
    messages: string[],
    filter: QueryFilter | null,
    infos: string[] = [],
  ) => ({
    text,
    status,
    recognized,
    ignored,
    messages,
    infos,
    filter,
    patterns: [...SUPPORTED_QUERY_PATTERNS.value],
  });

  // More refusals than ambiguous names means that an unsupported word was among them, and that
  // decides the status. Either way there is no filter, so nothing can be searched by mistake.
  if (refusals.length)
    return answer(refusals.length > ambiguous.length ? 'desteklenmiyor' : 'kismi', refusals, null);
  if (!recognized.length)
    return answer(
      'desteklenmiyor',
      ['Sorguda şirket, banka, para birimi, dönem veya kayıt türü bulunamadı.'],
      null,
    );
  // "tam" requires that every word was used and that no second company, bank, currency or period
  // was dropped. Defaults for kind and period don't lower the status; they are told in `infos`.
  return answer(
    ignored.length || others.length ? 'kismi' : 'tam',
    [
      ...(others.length
        ? [`Her sorguda bir şirket, banka, para birimi ve dönem aranır; sonuçta yok: ${others.join(', ')}.`]
        : []),
      ...(ignored.length ? [`Şu sözcükler anlaşılmadı ve sonucu daraltmadı: ${ignored.join(', ')}.`] : []),
    ],
    {
      companyId: sirket?.id ?? null,
      bankId: banka?.id ?? null,
      currency,
      kinds: kinds.length ? kinds : ['odeme'],
      cheques,
      loansOnly,
      period,
    },
    [
      ...(kinds.length
        ? []
        : [`Kayıt türü yazılmadığı için ${loansOnly ? 'kredi ödemeleri' : 'ödemeler'} arandı.`]),
      ...(period ? [] : ['Dönem yazılmadığı için gecikenler dahil bütün açık vadeler arandı.']),
    ],
  );
}
