// A list's rows with its headings as words, and whose list these tell it to be.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { kindNamed } from '../headings/cells.ts';
import { EARNED } from '../headings/layout.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { areDuesOpen, isPaidRents } from './homes.ts';
import { isAdded } from './kind-column.ts';
import { holdsAmounts } from './measures.ts';
import { withoutRates } from './rate-headings.ts';
import { CLIENT, LANDLORD, OWN_PRICE, TURNOVER } from './words.ts';

export interface HeadedRows {
  rows: readonly Row[];
  headerRow: number;
  /** As the list has them. */
  titles: Row;
  headings: readonly string[];
  /** Without those that no reader has added. */
  own: readonly string[];
  /** The rows that count. */
  below: readonly Row[];
}

export function headedRowsOf(rows: readonly Row[], headerRow: number): HeadedRows {
  const titles = rows[headerRow] ?? [];
  const headings = withoutRates(Array.from(titles, normalizeImportText));
  return {
    rows,
    headerRow,
    titles,
    headings,
    own: headings.filter((_, column) => !isAdded({ heading: cellText(titles[column]) })),
    below: rows.slice(headerRow + 1).filter((row) => !isUndone(row)),
  };
}

/** Only a list of assets tells it. */
const DEPRECIATED = /\bbirikmis amortisman/;
/** Who pays for fuel and roads and lists no other turnover earns the freight; who sells something pays it. */
const FOR_THE_ROAD = /^(?:mazot|motorin|yakit|akaryakit|hgs|ogs|otoyol)\b/;
/** Whoever lists them beside a price was paid it. */
const CUSTOMER = /^(?:musteri|guzergah|yukleme)(?: |$)/;

export interface ListOwner {
  hasClients: boolean;
  sells: boolean;
  /** The column of what he is paid; -1 where none tells. */
  fee: number;
  isHaulier: boolean;
  isLandlord: boolean;
  /** Who pays rent pays dues; who is paid it may be paid both. */
  hasOpenDues: boolean;
  isOfAssets: boolean;
}

export function listOwnerOf({ headings, own, below }: HeadedRows): ListOwner {
  const hasClients = headings.some((text) => CLIENT.test(text));
  const sold = headings.findIndex(
    (text) => EARNED.test(text) || TURNOVER.test(text) || kindNamed(text)?.startsWith('emtia'),
  );
  const sells = sold >= 0;
  const isPriced =
    headings.some((text) => CUSTOMER.test(text)) && !headings.some((text) => /^navlun/.test(text));
  const priceName = hasClients ? /\bucreti?$/ : isPriced ? OWN_PRICE : null;
  const price = headings.findIndex((text) => priceName?.test(text));
  const hasOpenDues = areDuesOpen(own);
  // Whoever lists his tenants or properties is paid the rent. "Kiracı Ali" over amounts beside sales is a flat that a shopkeeper lets.
  const namesTenant = headings.some(
    (text, column) => LANDLORD.test(text) && !(sells && holdsAmounts(below, column)),
  );
  return {
    hasClients,
    sells,
    // Behind what was sold it may be what that cost.
    fee: hasClients || !sells || price < sold ? price : -1,
    isHaulier: !sells && headings.some((text) => FOR_THE_ROAD.test(text)),
    isLandlord: !hasOpenDues && (namesTenant || isPaidRents(own)),
    hasOpenDues,
    isOfAssets: headings.some((text) => DEPRECIATED.test(text)),
  };
}
