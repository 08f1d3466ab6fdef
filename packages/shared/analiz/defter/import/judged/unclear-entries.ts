// A cash book says in a few words what its money was for. Whose words don't tell it is named with its sum: whatever a
// list calls a loan, a present or a household's costs, its user sees that it was counted.
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../../sirket/companies/abroad.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { capitalized } from '../../../../text/folding.ts';
import { namesSubsidy } from '../../../../text/grantor-names.ts';
import { partyKey } from '../../../../text/party-key.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { isOfLetting } from '../../landlords-costs.ts';
import { BESIDE, FILLER, isOfDues, isTold, ORDINARY } from '../../ordinary-words.ts';
import { isSpentAtHome } from '../../uncounted.ts';
import { IS_WEEKDAY } from '../days/plain-days.ts';
import type { ImportedEntry } from '../imported-rows.ts';

/** What comes again and again is what a business lives by. */
const OFTEN = 3;
const MOST_NAMED = 12;

/** Folded, an engagement ("nişan") would be April. */
const foldedOf = (text: string): string => normalizeImportText(text.replace(/n[iİ][şŞ]an/gi, 'söz'));

/** What an entry is called whatever its month and number: "Balata Ocak" and "Balata (3)" are one question. */
export function nameKey(description: string): string {
  const folded = foldedOf(description);
  const words = folded.split(' ').filter((word) => !FILLER.test(word));
  return words.join(' ') || folded;
}

/** What entries of one key are called together: with one's month or number its name would claim the money of the others. */
export function sharedName([first = '', ...others]: readonly string[]): string {
  if (others.every((name) => name === first)) return first;
  const isFiller = (word: string) =>
    normalizeImportText(word)
      .split(' ')
      .every((part) => !part || FILLER.test(part));
  const shared = first.split(' ').filter((word) => !isFiller(word));
  return capitalized(shared.join(' ')) || first;
}

/** What a book's own entries were called: their user has seen that they count as income or as costs. */
export interface BookedName {
  kind: BookEntryKind;
  description: string;
  /** The largest of them. */
  amountMinor: number;
}

/** A name answers for what costs about as much: a shop that sold paper may sell a computer next. */
const AS_MUCH = 3;

/** Goods are sold and bought as services are: who has seen one count has seen the other. */
function sideOf(kind: BookEntryKind): BookEntryKind {
  if (SALES_KINDS.includes(kind)) return 'gelir';
  return kind === 'emtia_alis' ? 'gider' : kind;
}

/** Whether the book has an entry's name on the same side, and nowhere as anything else. */
export function bookedReader(
  booked: readonly BookedName[],
  isOfAnyPrice: (description: string) => boolean = () => false,
): (entry: BookedName) => boolean {
  const names = Map.groupBy(booked, ({ description }) => nameKey(description));
  return ({ kind, description, amountMinor }) => {
    const known = names.get(nameKey(description)) ?? [];
    return (
      known.every((name) => sideOf(name.kind) === sideOf(kind)) &&
      known.some((name) => amountMinor <= name.amountMinor * AS_MUCH || isOfAnyPrice(description))
    );
  };
}

/** Payment vouchers are no papers of a purchase. */
const VOUCHER = /\b(?:tahsil\w*|tediye|odeme|mahsup|virman|kasa fisi)\b/;
/** Its number, or that of an electronic one. */
const INVOICE_NAMED = /\bfat(?:ura)?(?: no\w*)? \d{2,}|\b(?!tr)[a-z][a-z\d]{2}20\d{11}\b/;

/** Whether an entry tells the paper of a sale or purchase, in a column of papers or in its text. */
export const hasPaper = ({ documentType, description }: ImportedEntry, typeCell: string): boolean =>
  (documentType !== 'diger' &&
    documentType !== 'banka_dekontu' &&
    !VOUCHER.test(normalizeImportText(typeCell))) ||
  INVOICE_NAMED.test(normalizeImportText(description));

/**
 * Whether the numbers beside the entries are those of the list's own rows, which no paper proves: receipts and costs have
 * them in common, and no two suppliers' invoices follow each other.
 */
export function areRowsNumbered(
  entries: readonly { kind: BookEntryKind; documentNo?: string | null }[],
): boolean {
  const sides = new Set(entries.map(({ kind }) => SALES_KINDS.includes(kind)));
  const numbers = entries.map(({ documentNo }) => Number(/^\D*(\d{1,9})$/.exec(documentNo ?? '')?.[1]));
  // The newest row may stand first.
  const way = Math.sign((numbers.at(-1) ?? 0) - (numbers[0] ?? 0));
  const steps = numbers.slice(1).map((number, at) => way * (number - (numbers[at] ?? 0)));
  return (
    way !== 0 && sides.has(false) && steps.every((step) => step >= 0 && step <= (sides.size > 1 ? OFTEN : 1))
  );
}

/** "Ali'ye verilen", "Ayşe'den", "Kuzenime": a text that names nobody's work or goods, but who had the money. */
const HANDED = /^[^'’]+['’]\s?(?:y?[ea]|[dt][ea]n)(?: (?:ver|al|gönder|gel|gid)[a-zıüöçşğ]*)?$/i;
const OF_MINE =
  /^(?!klima\b|\w*(?:bak|al|sat|yat|yatir|tas|tak|yonet|egit|kur|uret|yaz|yazil|donan|bas|dik|cek|ciz|kes|yap|yay|ek|sec|besl|on)[iu]m)\w{2,}[iu]m(?:a|e|dan|den)(?: (?:ver|al|gonder|gel|gid)\w*)?$/;
const COMPANY = /\b(?:ltd|sti|as|tic|ticaret|market|gida)\b/;

const isHanded = ({ description }: ImportedEntry): boolean =>
  (HANDED.test(description) && !COMPANY.test(normalizeImportText(description))) ||
  OF_MINE.test(normalizeImportText(description));

const STEM = 5;
const stemsOf = ({ description }: ImportedEntry): string[] =>
  normalizeImportText(description)
    .split(' ')
    .filter((word) => word.length >= STEM && !FILLER.test(word) && !BESIDE.test(word))
    .map((word) => word.slice(0, STEM));

/** Money that went to somebody for nothing that is told, or that came and went under one name. */
export function movedEntries(entries: readonly ImportedEntry[]): ImportedEntry[] {
  const keysOf = (entry: ImportedEntry, kind: BookEntryKind) =>
    stemsOf(entry).map((stem) => `${kind} ${entry.amountMinor} ${stem}`);
  const times = new Map<string, number>();
  for (const key of entries.flatMap((entry) => keysOf(entry, entry.kind)))
    times.set(key, (times.get(key) ?? 0) + 1);
  // One of many fees that was paid back makes no loans of the others.
  const comesAndGoes = (entry: ImportedEntry) => {
    const others = keysOf(entry, entry.kind === 'gelir' ? 'gider' : 'gelir');
    return keysOf(entry, entry.kind).some((key, at) => {
      const [own, other] = [times.get(key) ?? 0, times.get(others[at] ?? '') ?? 0];
      return other > 0 && Math.max(own, other) < OFTEN * Math.min(own, other);
    });
  };
  return entries.filter((entry) => isHanded(entry) || comesAndGoes(entry));
}

/** What an entry says of itself: its category tells more than a few words beside it, unless that is "Diğer". */
function nameOf({ kind, description }: ImportedEntry, told: string) {
  // A category that is the only text is the entry's description.
  const category = told === description ? '' : told;
  const hasCategory = category !== '' && !/^diger/.test(normalizeImportText(category));
  const described = description === BOOK_ENTRY_KIND_DEFS[kind].label ? '' : description;
  return {
    name: [category, described].filter(Boolean).join(': ') || description,
    decides: hasCategory ? category : description,
    hasCategory,
  };
}

/** Handed over, given or one's own: who had it or paid for it tells no more of what it was for. */
const FOR_NOTHING =
  /\b(?:elden|veril\w+|gonder\w+|hediye\w*|soz|altin|bilezik)\b|\b(?:ev|arsa|tarla|arac|araba|otomobil|motor|motosiklet)\w* satisi?$/;

/** Nor does it of what one needs himself, or of money that is no fee. */
const PRIVATE: Readonly<Record<'gelir' | 'gider', RegExp>> = {
  gelir: /\b(?:nafaka|taki(?:si|lari)?|kefalet|senet|geri odeme|yardim)(?:si|i)?\b/,
  gider:
    /\b(?:nafaka|taki(?:si|lari)?|kefalet|ceyiz|yuzuk|kolye|sunnet|dogum gunu|tedavi|ameliyat|hastane|gozluk|kumar)(?:si|i|u)?\b/,
};

/** "Yıllık aidat" of a chamber, "Bayram ikramiyesi" of Ece Tan: a list that names whom it was paid to beside it is no mere cash book. */
function isToldByParty({ kind, counterparty, description }: ImportedEntry): boolean {
  const [party, what] = [normalizeImportText(counterparty), foldedOf(description)];
  return (
    party !== '' &&
    party !== what &&
    !/^(?:muhtelif|cesitli|diger)\b/.test(party) &&
    !isSpentAtHome(party) &&
    !FOR_NOTHING.test(what) &&
    !PRIVATE[kind === 'gelir' ? 'gelir' : 'gider'].test(what) &&
    what.split(' ').some((word) => !FILLER.test(word) && !BESIDE.test(word))
  );
}

/** What a business that sells with VAT earns without it, as by books, or without an invoice; "Komisyon düşülmüş ödeme" is none of it. */
export const EARNED_UNTAXED =
  /\b(?:faiz|getiri|kar pay|temettu|repo|kur fark|deste[gk]|hibe|tesvik|prim|iskonto|indirim|hasar|sigorta|(?<!\bkidem )tazminat|sayim|fark|yuvarla|bahsis|hurda|ihrac|yurt ?disi|telif|ceviri|kita[pb]|dergi|gazete|bagis|katki|iade|risturn|promosyon|odul|komisyon)(?!\w* (?:dus|sonra|kes|haric))/;

/** Social security pays pharmacies and surgeries for what they sell, too. */
export const isGranted = (folded: string): boolean => namesSubsidy(folded.replace(/\bs[gs]k\w*/g, ''));

/** "Banka faizi", "Faiz geliri" */
const INTEREST = /^(?!.*\bkredi).*\b(?:banka|mevduat|vadeli|repo)\b.*\bfaiz|^faiz gelir/;

/** Goods were bought for the trade from whomever it names: "Mal alımı Ege Toptan". */
const GOODS_BOUGHT = /^(?:mal|emtia|hammadde) al(?:im|is)(?:i|lari)?\b/;

/** "Deftere yazılanların parası", "Öğrenci hesaplarının ödemesi": a shop's till has counted what it sold on credit. */
const OF_CREDIT_BOOK = /\b(?:defter(?:e|(?:in)?den|(?:in)?deki\w*)|veresiye\w*|ode(?:me|nen)\w*|tahsil\w*)\b/;

/** "Haftalık" is a worker's wage; of what an owner takes it tells only when. */
const HOW_OFTEN = /\b(?:aylik|haftalik|gunluk|yevmiye)\b/g;

/** Entries of one side whose descriptions leave open what was received or paid for, and how to ask about them. */
interface UnclearSide {
  entries: ImportedEntry[];
  tell(entries: readonly ImportedEntry[]): string;
}

export function unclearEntries(
  entries: readonly ImportedEntry[],
  categoryOf: (entry: ImportedEntry) => string,
  isBooked: (entry: ImportedEntry) => boolean,
  /** Of a landlord's account only what names what he lets tells that it is a cost of it. */
  livesOf: 'dues' | 'rents' | 'landlordsAccount' | null = null,
  /** Whether what it sells bears VAT: who paid money without it tells nothing then. */
  isTaxed = false,
  /** Who may take or bring money for nothing: his name tells no more of it. */
  isOwner: (party: string | null) => boolean = () => false,
  /** On an account of money anybody may have paid for anything. */
  isOfAccount = false,
  /** What may be the owner's own whatever its words are. */
  mayBeOwn: (entry: ImportedEntry) => boolean = () => false,
  /** Whether it is a business's income because its name comes often. */
  isOfHabit: (entry: ImportedEntry) => boolean = () => true,
): UnclearSide[] {
  const landlords = new Set(
    entries.flatMap(({ kind, counterparty, description }) =>
      kind === 'gider' && /\bkira/.test(normalizeImportText(description)) ? partyKey(counterparty) : [],
    ),
  );
  // Customers abroad pay none, tax is withheld from what was earned, and a landlord pays his half of a repair.
  const isOwnSale = (entry: ImportedEntry) =>
    !isTaxed ||
    entry.kind !== 'gelir' ||
    entry.withholdingMinor > 0 ||
    isPartyAbroad(entry.counterparty ?? '') ||
    landlords.has(partyKey(entry.counterparty)) ||
    EARNED_UNTAXED.test(normalizeImportText(entry.description));
  const isBoth = isOfAccount || new Set(entries.map(({ kind }) => kind)).size > 1;
  return (['received', 'spent'] as const).flatMap((side) => {
    const kind = side === 'received' ? 'gelir' : 'gider';
    const own = entries
      .filter((entry) => entry.kind === kind)
      .map((entry) => ({ entry, ...nameOf(entry, categoryOf(entry)) }));
    // They say no more than empty cells; "Pazar" alone may be the market.
    const weekdays = new Set(own.flatMap(({ decides }) => IS_WEEKDAY.exec(foldedOf(decides))?.[0] ?? []));
    const isOfHouseholds = livesOf === 'landlordsAccount' && side === 'spent';
    const isToldAlone = (folded: string) =>
      isOfHouseholds
        ? isOfLetting(folded)
        : isTold(folded, ORDINARY[side]) || (side === 'spent' && GOODS_BOUGHT.test(folded));
    const unnamed = own.filter(
      ({ entry, decides }) =>
        !(weekdays.size > 1 && weekdays.has(foldedOf(decides))) &&
        !(side === 'received' && (INTEREST.test(foldedOf(decides)) || isGranted(foldedOf(decides)))) &&
        !isToldAlone(
          isOwner(entry.counterparty) ? foldedOf(decides).replace(HOW_OFTEN, '').trim() : foldedOf(decides),
        ) &&
        !(
          livesOf &&
          !isOfHouseholds &&
          isOfDues(foldedOf(decides), side, livesOf === 'dues' ? 'dues' : 'rents')
        ),
    );
    const untold = unnamed.filter(({ entry, hasCategory }) => hasCategory || !isBooked(entry));
    const open = untold.filter(
      ({ entry }) => !(isOwnSale(entry) && isToldByParty(entry) && !isOwner(entry.counterparty)),
    );
    const ofOwner = own.filter(({ entry }) => mayBeOwn(entry));
    const unclear = [...Map.groupBy(new Set([...open, ...ofOwner]), ({ name }) => nameKey(name)).values()]
      .filter(
        (some) =>
          side === 'spent' ||
          some.some((one) => ofOwner.includes(one)) ||
          some.length < OFTEN ||
          !some.every(({ entry }) => isOfHabit(entry)) ||
          some.some(({ entry, decides }) => !isOwnSale(entry) && OF_CREDIT_BOOK.test(foldedOf(decides))),
      )
      .flat();
    // A list of nothing but income is one of payers or goods where most say no more than their name.
    const isOfNames = side === 'received' && !isBoth && !isTaxed && unnamed.length * 2 > own.length;
    if (!unclear.length || isOfNames) return [];
    const nameIn = new Map(unclear.map(({ entry, name }) => [entry, name]));
    return {
      entries: unclear.map(({ entry }) => entry),
      tell: (some) =>
        `Açıklaması ne için olduğunu kesin söylemeyen ${formatInteger(some.length)} kayıt ${kind} sayıldı: ${sumsByName(some, (entry) => nameIn.get(entry) ?? '')}. ${isOfHouseholds ? ONLY_OF_LET : UNLESS[side]}${some.some(mayBeOwn) ? OWNERS_OWN[side] : ''}`,
    };
  });
}

export function sumsByName(
  entries: readonly ImportedEntry[],
  nameOf: (entry: ImportedEntry) => string,
): string {
  const sums = [...Map.groupBy(entries, (entry) => nameKey(nameOf(entry))).values()]
    .map((some) => ({
      name: some[0] && nameOf(some[0]),
      sum: sumMinor(some.map(({ amountMinor }) => amountMinor)),
    }))
    .sort((a, b) => Number(b.sum - a.sum));
  const others = sums.slice(MOST_NAMED);
  return [
    ...sums.slice(0, MOST_NAMED).map(({ name, sum }) => `“${name}” ${formatMoneyMinor(sum)}`),
    ...(others.length
      ? [
          `${formatInteger(others.length)} açıklama daha ${formatMoneyMinor(sumMinor(others.map(({ sum }) => sum)))}`,
        ]
      : []),
  ].join(', ');
}

const UNLESS = {
  received:
    'Borç, kapora, emanet, hediye, kendi paranız ya da ayrıca sayılmış satışların tahsilatıysa gelir değildir.',
  spent:
    'Demirbaş alımını Kayıtlar sekmesinde iptal edip kendi türüyle yeniden ekleyin. Borç, hediye, kişisel harcama, kendi verginiz ya da devlete ödenen cezaysa gider değildir.',
};

/** On the account from which an owner pays his household, too. */
const OWNERS_OWN = {
  received: ' Kendi birikiminizin faizi ve kendi eşyanızın satışı da bu işin geliri değildir.',
  spent:
    ' Oturduğunuz evin kirası, faturası ve sigortası, işletmeye kayıtlı ya da kiralık olmayan aracınızın gideri de gider değildir (GVK md. 40 ve 41).',
};

const ONLY_OF_LET =
  'Kiradan yalnız kiraya verilen yerin gideri indirilir (GVK md. 74). Kendi oturduğunuz evin, aracınızın ya da ailenizin gideriyse gider değildir.';

/** Bets, tickets of a lottery and credit for a phone or a card are another's: a shop earns a commission on them. */
const OF_OTHERS =
  /\b(?:piyango|sayisal|loto|iddaa|kazi kazan|sans oyun\w*|ganyan|at yaris\w*|kontor|tl yukleme|akbil|\w*kart dolum\w*|fatura tahsilat\w*)\b/;
export const EARNED_ON_THEM =
  /\b(?:komisyon|pay|prim|ucret|hizmet|ikramiye|kazanc|kar)(?:i|u|im|lari|leri|si|yi)?\b/;

/** Of folded text: "Piyango komisyonu" is what a kiosk earns, and no part of its own sales. */
export const isCommissionEarned = (text: string): boolean =>
  OF_OTHERS.test(text) && /\bkomisyon(?:u|lari)?$/.test(text);

/** Of folded text: “Yüklenen kontör” */
export const namesOthersMoney = (text: string): boolean => OF_OTHERS.test(text) && !EARNED_ON_THEM.test(text);

/** What was received for others, of which only a part may be earned. */
export const isSoldForOthers = ({ kind, description }: ImportedEntry): boolean =>
  SALES_KINDS.includes(kind) && namesOthersMoney(normalizeImportText(description));
