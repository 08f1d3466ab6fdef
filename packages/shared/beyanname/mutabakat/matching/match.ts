import type { MutabakatSatiri } from '../../../contracts/beyanname/mutabakat-sonucu.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { defined } from '../../../money/defined.ts';
import { formatDate } from '../../../text/dates.ts';
import { CUSTOMS_TAX_NO, isUnique } from '../../efatura/merge.ts';
import { bookedOf, type FaturaSatiri } from '../invoice-list.ts';
import { bookedTogether, isRound } from './booked-together.ts';
import { type Invoice, MAY_BE_ABROAD, type Movement, type Unlisted } from './documents.ts';
import { exportBookings, isOneExport } from './exports.ts';

export const BOOKING_DELAY_DAYS = defined(
  10,
  'VUK md. 219: işlemler defterlere en geç on gün içinde kaydedilir.',
  '1961-01-01',
);

const DAY_MS = 86_400_000;
const dayOf = ({ tarih }: Invoice | Movement) => Date.parse(tarih) / DAY_MS;
/** The nearest day first. */
const DAY_SHIFTS = Array.from({ length: BOOKING_DELAY_DAYS.value }, (_, index) => [
  index + 1,
  -index - 1,
]).flat();

const UNKNOWN_PARTY = 'bilinmiyor';
const hidesBuyer = ({ taxNo }: Invoice) => taxNo === CUSTOMS_TAX_NO;
const partyKeyOf = ({ taxNo, nameKey }: Invoice) => taxNo ?? (nameKey || UNKNOWN_PARTY);

type Method = NonNullable<MutabakatSatiri['yontem']>;

/** Pairs invoices with movements, each of them once. */
class Pairing {
  readonly pairs = new Map<Invoice, { movement: Movement; yontem: Method }>();
  /** The ledger knows no tax numbers; an invoice that was found tells under which account its counterparty stands. */
  readonly accountOfParty = new Map<string, string>();
  readonly taken = new Set<Movement>();
  #invoices: readonly Invoice[];
  readonly #movements: readonly Movement[];

  constructor(invoices: readonly Invoice[], movements: readonly Movement[]) {
    this.#invoices = invoices;
    this.#movements = movements;
  }

  /** Each open invoice takes the first free movement under the first of its keys that has one. */
  *pass(
    yontem: Method,
    keysOfMovement: (movement: Movement) => string[],
    ...tries: ((invoice: Invoice) => string[])[]
  ): Steps<void> {
    if (!this.#invoices.length) return;
    const index = new Map<string, Movement[]>();
    // Filled from the end, so that the earliest is taken from the top.
    yield* forEachInSteps(this.#movements.toReversed(), (movement) => {
      if (this.taken.has(movement)) return;
      for (const key of keysOfMovement(movement)) {
        const stack = index.get(key);
        if (stack) stack.push(movement);
        else index.set(key, [movement]);
      }
    });
    const takeFrom = (key: string) => {
      const stack = index.get(key);
      for (let movement = stack?.pop(); movement; movement = stack?.pop())
        if (!this.taken.has(movement)) return movement;
      return undefined;
    };
    for (const keysOf of tries) {
      const open: Invoice[] = [];
      yield* forEachInSteps(this.#invoices, (invoice) => {
        for (const key of keysOf(invoice)) {
          const movement = takeFrom(key);
          if (movement) return this.#pair(invoice, movement, yontem);
        }
        open.push(invoice);
      });
      this.#invoices = open;
      yield;
    }
  }

  #pair(invoice: Invoice, movement: Movement, yontem: Method): void {
    this.pairs.set(invoice, { movement, yontem });
    this.taken.add(movement);
    const party = partyKeyOf(invoice);
    if (party !== UNKNOWN_PARTY && invoice.minor === movement.minor)
      this.accountOfParty.set(party, movement.party);
  }
}

/** Two suppliers may use the same number, so the one of the same name goes first. */
function* matchByNumber(
  pairing: Pairing,
  amountKey: (minor: number) => number | boolean,
  alsoNextTo = false,
  isWanted: (invoice: Invoice) => boolean = () => true,
): Steps<void> {
  const loose = ({ number, minor, isNextTo }: Invoice | Movement) =>
    number && (alsoNextTo || !isNextTo) ? [`${number}|${amountKey(minor)}`] : [];
  const named = (document: Invoice | Movement) => loose(document).map((key) => `${key}|${document.nameKey}`);
  const ofWanted = (keys: typeof loose) => (invoice: Invoice) => (isWanted(invoice) ? keys(invoice) : []);
  yield* pairing.pass(
    'belge_no',
    (movement) => [...named(movement), ...loose(movement)],
    ofWanted(named),
    ofWanted(loose),
  );
}

/** The other bookings under an export's number are its goods that left on other days, or its claim's new value. */
function* takeExportsWhole(
  { pairs, taken }: Pairing,
  invoices: readonly Invoice[],
  movements: readonly Movement[],
): Steps<void> {
  const bookingsOf = yield* exportBookings(invoices, movements);
  yield* forEachInSteps(invoices, (invoice) => {
    const bookings = bookingsOf(invoice);
    if (!bookings) return;
    for (const movement of bookings.all) taken.add(movement);
    const [first] = bookings.parts;
    if (!first) return void pairs.delete(invoice);
    const minor = bookings.parts.reduce((sum, part) => sum + part.minor, 0);
    const entryIds = bookings.parts.flatMap((part) => part.entryIds);
    pairs.set(invoice, { movement: { ...first, ...bookings, minor, entryIds }, yontem: 'belge_no' });
  });
}

type NameOf = (document: Invoice | Movement) => string;

/** Whether one is the other's beginning, word by word: "cigdem ins" and "cigdem insaat". */
function isShortened(one: string, other: string): boolean {
  const [words, others] = [one.split(' '), other.split(' ')];
  return (
    words[0] === others[0] &&
    words.every((word, index) => {
      const same = others[index] ?? word;
      return same.startsWith(word) || word.startsWith(same);
    })
  );
}

/** A list writes out the names that the ledger shortens. Only a name that fits no second one is the same. */
function* namesAsBooked(invoices: readonly Invoice[], movements: readonly Movement[]): Steps<NameOf> {
  const firstOf = (name: string) => name.split(' ', 1)[0] ?? '';
  const booked = new Map<string, Set<string>>();
  yield* forEachInSteps(movements, ({ nameKey }) => {
    const first = firstOf(nameKey);
    const names = booked.get(first);
    if (names) names.add(nameKey);
    else booked.set(first, new Set([nameKey]));
  });
  const known = new Map<string, string>();
  yield* forEachInSteps(invoices, ({ nameKey }) => {
    if (!nameKey || known.has(nameKey)) return;
    const names = booked.get(firstOf(nameKey));
    const [name, another] = names?.has(nameKey)
      ? []
      : [...(names ?? [])].filter((one) => isShortened(one, nameKey));
    known.set(nameKey, name && !another ? name : nameKey);
  });
  return ({ nameKey }) => known.get(nameKey) ?? nameKey;
}

function* matchByParty(pairing: Pairing, nameOf: NameOf): Steps<void> {
  const keys = (document: Invoice | Movement, codes: (string | null | undefined)[], shift = 0) =>
    (document.isNextTo ? [] : [...codes, nameOf(document)])
      .filter(Boolean)
      .map((party) => `${party}|${document.minor}|${dayOf(document) + shift}`);
  const onDay = (shift: number) => (invoice: Invoice) =>
    keys(invoice, [pairing.accountOfParty.get(partyKeyOf(invoice)), invoice.taxNo], shift);
  yield* pairing.pass(
    'taraf_tutar_tarih',
    (movement) => keys(movement, [movement.party]),
    ...[0, ...DAY_SHIFTS].map(onDay),
  );
}

/** A list that names the customs ministry hides the buyer: what is left of the amount on nearby days is the export's. */
function* matchHiddenBuyers(pairing: Pairing): Steps<void> {
  const keys = (document: Invoice | Movement, shift = 0) =>
    document.isNextTo ? [] : [`${document.minor}|${dayOf(document) + shift}`];
  const onDay = (shift: number) => (invoice: Invoice) => (hidesBuyer(invoice) ? keys(invoice, shift) : []);
  yield* pairing.pass(
    'taraf_tutar_tarih',
    (movement) => (isUnique(movement.number) ? [] : keys(movement)),
    ...[0, ...DAY_SHIFTS].map(onDay),
  );
}

/** Whether an invoice was booked after the legal days and in another month than its own. */
const isBookedLate = (invoice: Invoice, movement: Movement): boolean =>
  !invoice.isExport &&
  dayOf(movement) - dayOf(invoice) > BOOKING_DELAY_DAYS.value &&
  movement.tarih.slice(0, 7) !== invoice.tarih.slice(0, 7);

function rowOf(
  invoice?: Invoice,
  movement?: Movement,
  yontem: Method | null = null,
): Omit<MutabakatSatiri, 'karsiKey'> {
  const farkMinor = invoice && movement ? invoice.minor - movement.minor : null;
  const gecKayit = Boolean(invoice && movement && isBookedLate(invoice, movement));
  const late = gecKayit ? ` ${formatDate(movement?.tarih)} tarihinde kaydedilmiş.` : '';
  const [durum, aciklama] = !movement
    ? invoice?.minor === 0
      ? (['tam', 'Bu hesaba yazılacak tutarı yok.'] as const)
      : (['yalniz_fatura', 'Muavinde karşılığı bulunamadı.'] as const)
    : !invoice
      ? ([
          'yalniz_muavin',
          movement.unlisted === MAY_BE_ABROAD
            ? 'Fatura listesinde karşılığı bulunamadı. Alışta KDV yok; satıcı yurt dışındaysa faturası listede olmaz.'
            : 'Fatura listesinde karşılığı bulunamadı.',
        ] as const)
      : farkMinor
        ? (['kismi', `Belge numarası aynı, tutar farklı.${late}`] as const)
        : ([
            'tam',
            yontem === 'belge_no'
              ? `Belge numarası ve tutar aynı.${late}`
              : movement.isShared
                ? 'Aynı günlerin öbür faturalarıyla birlikte tek tutarla kaydedilmiş.'
                : `${invoice && hidesBuyer(invoice) ? 'Tutar' : 'Karşı taraf, tutar'} ve tarih uyuyor.`,
          ] as const);
  return {
    durum,
    yontem,
    farkMinor,
    aciklama,
    belgeNo: invoice?.belgeNo ?? movement?.belgeNo ?? null,
    tarih: invoice?.tarih ?? null,
    muavinTarih: movement?.tarih ?? null,
    karsiTaraf: invoice?.name ?? movement?.name ?? movement?.party ?? null,
    faturaMinor: invoice?.minor ?? null,
    muavinMinor: movement?.minor ?? null,
    faturaRowNo: invoice?.rowNo ?? null,
    muavinEntryIds: movement?.entryIds ?? [],
    ...(gecKayit && { gecKayit }),
  };
}

/** Invoices whose VAT stands in other months than their date: of the list but booked later, and older ones. */
export interface BookedElsewhere {
  later: FaturaSatiri[];
  earlier: FaturaSatiri[];
}

export type Pairs = ReadonlyMap<Invoice, { movement: Movement }>;

/** An export counts as it was booked: nothing but its day's rate parts the two amounts. */
function asBooked(invoice: Invoice, movement: Movement | undefined): Invoice {
  const isSame = !movement || movement.minor === invoice.minor;
  const isBooked = movement?.parts || (movement && isOneExport(invoice.minor, movement.minor));
  return invoice.isExport && !isSame && isBooked ? withAmount(invoice, movement.minor) : invoice;
}

function withAmount(invoice: Invoice, minor: number): Invoice {
  const rows = invoice.rows.map((row, index) => {
    const own = index ? 0 : minor;
    return { ...row, matrahMinor: own, toplamMinor: own };
  });
  return { ...invoice, minor, rows };
}

/** What accounts are called that hold many customers. */
const COLLECTING = /^(?:muhtelif|cesitli|perakende|nihai tuketici|gunluk)\b/;

/** What the kuruş of an invoice's VAT may change in a price that is worked out from it. */
const ROUNDING = 0.001;

/**
 * One row for each invoice and for each invoice movement that is left over. A negative movement counts only as the
 * pair of a return; any other is a payment.
 */
export function* eslestirMutabakat(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  paidAtOnce: ReadonlyMap<Invoice, Movement> = new Map(),
  /** The VAT of sales that the books don't name one by one. */
  vatOfSales: readonly Movement[] = [],
): Steps<{
  rows: MutabakatSatiri[];
  /** What the list's own invoices count with. */
  counted: FaturaSatiri[];
  elsewhere: BookedElsewhere;
  paidCount: number;
  /** Bookings for which the lists hold nothing, by the reason. */
  unlisted: Record<Unlisted, number>;
  pairs: Pairs;
}> {
  const hasReturns = invoices.some(({ minor }) => minor < 0);
  const pairing = new Pairing(invoices, hasReturns ? movements : movements.filter(({ minor }) => minor > 0));
  yield* matchByNumber(pairing, (minor) => minor);
  yield* matchByNumber(pairing, (minor) => minor < 0);
  // An invoice of a month's last days may be booked in the next month.
  yield* matchByNumber(pairing, (minor) => minor, true);
  const isTold = ({ isExport, number }: Invoice) => isExport || isUnique(number);
  yield* matchByNumber(pairing, (minor) => minor < 0, true, isTold);
  yield* takeExportsWhole(pairing, invoices, movements);
  const nameOf = yield* namesAsBooked(invoices, movements);
  yield* matchByParty(pairing, nameOf);
  yield* matchHiddenBuyers(pairing);
  let paidCount = 0;
  for (const [invoice, movement] of paidAtOnce) {
    const found = pairing.pairs.get(invoice)?.movement.minor;
    if (found === invoice.minor || (invoice.isExport && found && isOneExport(invoice.minor, found))) continue;
    pairing.pairs.set(invoice, { movement, yontem: 'belge_no' });
    if (!invoice.isBeside && !invoice.isNextTo) paidCount++;
  }
  const openInvoices = () =>
    invoices.filter((invoice) => !invoice.isNextTo && invoice.minor && !pairing.pairs.has(invoice));
  const share = (invoice: Invoice, movement: Movement) =>
    pairing.pairs.set(invoice, {
      movement: { ...movement, minor: invoice.minor, isShared: true },
      yontem: 'taraf_tutar_tarih',
    });
  // On one account a shop books the sums of whole days: those of other days show it where its name doesn't.
  const collecting = new Set(
    movements.filter(({ nameKey }) => COLLECTING.test(nameKey)).map(({ party }) => party),
  );
  const takeTogether = function* () {
    const found = yield* bookedTogether(
      openInvoices(),
      movements.filter(
        (movement) =>
          movement.minor > 0 && !movement.isNextTo && !movement.isValuation && !pairing.taken.has(movement),
      ),
      {
        mostDays: BOOKING_DELAY_DAYS.value,
        isOwn: (invoice, movement) =>
          collecting.has(movement.party) ||
          (invoice.nameKey && nameOf(invoice) === movement.nameKey) ||
          pairing.accountOfParty.get(partyKeyOf(invoice)) === movement.party,
      },
    );
    for (const { movement, invoices: own } of found) {
      pairing.taken.add(movement);
      for (const invoice of own) share(invoice, movement);
      if (new Set(own.map(partyKeyOf)).size > 1) collecting.add(movement.party);
    }
    return found.length > 0;
  };
  if (yield* takeTogether()) yield* takeTogether();
  // What a shop's customers paid at once reaches no account of theirs: only the day's VAT tells of it.
  const listedOf = new Map<Invoice, Invoice>();
  if (vatOfSales.length)
    for (const invoice of openInvoices()) {
      const { vatMinor } = bookedOf(invoice.rows, true);
      if (vatMinor) listedOf.set({ ...invoice, minor: vatMinor }, invoice);
    }
  const movedOn = Map.groupBy(movements, ({ tarih }) => tarih);
  const soldAtOnce = yield* bookedTogether(
    [...listedOf.keys()],
    vatOfSales.filter(({ isNextTo }) => !isNextTo),
    {
      mostDays: BOOKING_DELAY_DAYS.value,
      // Where a customer's account holds the price of the same day, the VAT is that of his own sale.
      isOwn(copy, vat) {
        const grossMinor = (vat.minor * (listedOf.get(copy) ?? copy).minor) / copy.minor;
        const isPrice = ({ minor }: Movement) => Math.abs(minor - grossMinor) <= grossMinor * ROUNDING;
        return !movedOn.get(vat.tarih)?.some(isPrice);
      },
      isRoundOne(copy) {
        const { minor } = listedOf.get(copy) ?? copy;
        return isRound(minor) || isRound(minor - copy.minor);
      },
    },
  );
  for (const { movement, invoices: own } of soldAtOnce)
    for (const copy of own) {
      const invoice = listedOf.get(copy);
      if (!invoice) continue;
      share(invoice, movement);
      if (!invoice.isBeside) paidCount++;
    }

  const rows: MutabakatSatiri[] = [];
  const counted: FaturaSatiri[] = [];
  const elsewhere: BookedElsewhere = { later: [], earlier: [] };
  const partyOfAccount = new Map<string, string>();
  const partyOfName = new Map<string, string>();
  yield* forEachInSteps(invoices, (listed) => {
    const { movement, yontem } = pairing.pairs.get(listed) ?? {};
    const invoice = asBooked(listed, movement);
    const own = partyKeyOf(invoice);
    const karsiKey = own === UNKNOWN_PARTY ? (movement?.party ?? own) : own;
    // A collecting account has many counterparties; none of them owns what is left over on it.
    if (movement)
      partyOfAccount.set(
        movement.party,
        (partyOfAccount.get(movement.party) ?? karsiKey) === karsiKey ? karsiKey : movement.party,
      );
    const name = nameOf(invoice);
    if (name) partyOfName.set(name, (partyOfName.get(name) ?? karsiKey) === karsiKey ? karsiKey : '');
    if (movement && !invoice.isBeside)
      for (const part of movement.parts ?? [movement])
        if (part.isNextTo !== invoice.isNextTo)
          elsewhere[invoice.isNextTo ? 'earlier' : 'later'].push(
            ...(movement.parts ? withAmount(invoice, part.minor) : invoice).rows,
          );
    if (invoice.isBeside || invoice.isNextTo) return;
    rows.push({ ...rowOf(invoice, movement, yontem), karsiKey });
    for (const row of invoice.rows) counted.push(row);
  });
  const unlisted = { ithalat: 0, makbuz: 0, police: 0, gumruk: 0 };
  yield* forEachInSteps(movements, (movement) => {
    const { minor, isNextTo, isValuation, unlisted: reason } = movement;
    if (minor < 0 || isNextTo || isValuation || pairing.taken.has(movement)) return;
    if (reason && reason !== MAY_BE_ABROAD) {
      unlisted[reason]++;
      return;
    }
    const karsiKey =
      partyOfAccount.get(movement.party) ?? (partyOfName.get(movement.nameKey) || movement.party);
    rows.push({ ...rowOf(undefined, movement), karsiKey });
  });
  return { rows, counted, elsewhere, paidCount, unlisted, pairs: pairing.pairs };
}
