// "Müşteri;Ödenen;Kalan", "Kime;Verilen": money of which a list has no price. Who had it and who gave it tells its side.
import type { SheetData } from '../../../../sheets/sheet.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { MEMBER, PAYS_FOR_IT } from '../kinds/words.ts';
import { PLAIN } from './all-that-came.ts';
import { headedTable, isOfPapers, namesWorker, SELLER } from './price-paid.ts';

const MONEY = '(?: (?:tutar|para|ucret|miktar)i?)?$';
/** In the first person it was its writer who gave or got it. */
const GAVE = new RegExp(`^(?:ode|ver)di(?:gi)?(?:m|miz|k)${MONEY}`);
const GOT = new RegExp(
  `^(?:al(?:di(?:gi)?(?:m|miz|k))|tahsil (?:ettigim|edilen)|tahsilat|gelen|yatan)${MONEY}`,
);
const GIVEN = new RegExp(`^(?:oden(?:en|di)|odedi(?:gi)?|ver(?:ilen|di|digi)|al(?:inan|indi))${MONEY}`);
/** "Borç" alone may be what was bought. */
const LEFT = /^(?:kalan|kaldi|bakiye|borcu)\b/;
/** Beside what is left. */
const PAID = new RegExp(`^(?:odeme(?:si)?|nakit|kap[ao]r[ao]|pesinat|on odeme)${MONEY}`);
/** Whoever is named there paid it himself. */
const PAID_BY_HIM = /^odedi(?:gi)?$/;
const OF_WHOM = /^kimden\b/;
const TO_WHOM = /^kime\b/;

/** Beside its costs it came in. */
const TAKEN = /^al/;

function sideOf(
  name: string,
  table: ReturnType<typeof headedTable>,
  isBesideCosts: boolean,
): 'gelir' | 'gider' | null {
  const isOf = (...names: RegExp[]) => table.texts.some((text) => names.some((one) => one.test(text)));
  const isPaidOut = (isOf(SELLER, TO_WHOM) || namesWorker(table)) && !isOf(OF_WHOM);
  const isReceived = isOf(PAYS_FOR_IT, MEMBER, OF_WHOM) || (PAID_BY_HIM.test(name) && !isOf(SELLER, TO_WHOM));
  if (GAVE.test(name) || (isPaidOut && !isReceived && GIVEN.test(name))) return 'gider';
  const isTaken = isBesideCosts && TAKEN.test(name);
  return GOT.test(name) || (isReceived && !(isPaidOut && !PAID_BY_HIM.test(name))) || isTaken
    ? 'gelir'
    : null;
}

/** Says on which side the only money of a list is; where nothing tells that, it is its amount, and its user is asked. */
export function withOnlyPaymentsSaid(sheet: SheetData): SheetData {
  const table = headedTable(sheet);
  const { headerRow, headings, texts, below, day } = table;
  // A worker is paid: who has paid himself is none, whatever heads his name, and who owes the rest may be a customer.
  const mayBePayers = texts.some((text) => PAID_BY_HIM.test(text) || LEFT.test(text));
  const others = mayBePayers ? texts.map((text) => (/\bsoyad/.test(text) ? '' : text)) : texts;
  if (isSaidOf(sheet) || isOfPapers({ ...table, texts: others })) return sheet;
  const money = [...texts.keys()].filter(
    (column) => column !== day && texts[column] && holdsAmounts(below, column),
  );
  const owed = money.filter((column) => LEFT.test(texts[column] ?? ''));
  const costs = money.filter((column) => PLAIN.test(texts[column] ?? ''));
  const [only = -1, another] = money.filter((column) => ![...owed, ...costs].includes(column));
  const name = texts[only] ?? '';
  const isPayment = [GAVE, GOT, GIVEN, ...(owed.length ? [PAID] : [])].some((one) => one.test(name));
  if (another !== undefined || !isPayment) return sheet;
  const side = sideOf(name, table, costs.length > 0);
  if (!side && costs.length) return sheet;
  return side
    ? withColumnsSaid(
        sheet,
        placedIn(sheet.rows, [
          { column: only, side },
          ...costs.map((column) => ({ column, side: 'gider' as const })),
          ...owed.map((column) => ({ column, side: 'sayilmaz' as const })),
        ]),
      )
    : { ...sheet, rows: sheet.rows.with(headerRow, headings.with(only, 'Tutar')) };
}
