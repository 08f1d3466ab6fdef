/*
 * Defines which amounts the period summary form asks for, in which groups and under which labels.
 * sectionsFor puts together the groups for a type of book. The names are the keys of the saved
 * summary, so the form can use one name for reading, typing, errors and saving.
 */
import type { BookSummaryAmounts } from '#shared/contracts/analiz/defter.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';

export type AmountName = keyof BookSummaryAmounts;

/**
 * The base for a save: amounts that neither the saved record nor the form supplies go out as null,
 * which means unknown, not zero.
 */
export const NO_AMOUNTS: BookSummaryAmounts = {
  openingStockMinor: null,
  closingStockMinor: null,
  purchasesMinor: null,
  expensesMinor: null,
  salesMinor: null,
  otherIncomeMinor: null,
  collectedIncomeMinor: null,
  vatCalculatedMinor: null,
  vatDeductibleMinor: null,
  withholdingMinor: null,
  cashMinor: null,
  bankMinor: null,
  receivablesMinor: null,
  payablesMinor: null,
};

interface Section {
  title: string;
  description: string;
  fields: readonly { name: AmountName; label: string }[];
}

const INVENTORY: Section = {
  title: 'Envanter listesi',
  description: 'Emtia mevcudu kârı düzeltir; emtianız yoksa 0 yazın.',
  fields: [
    { name: 'openingStockMinor', label: 'Dönem başı emtia mevcudu' },
    { name: 'closingStockMinor', label: 'Dönem sonu emtia mevcudu' },
  ],
};

const BALANCES: Section = {
  title: 'Dönem sonu bakiyeleri',
  description: 'Nakit göstergesi ve tecil likidite oranı için.',
  fields: [
    { name: 'cashMinor', label: 'Kasa' },
    { name: 'bankMinor', label: 'Banka' },
    { name: 'receivablesMinor', label: 'Kısa vadeli alacaklar' },
    { name: 'payablesMinor', label: 'Kısa vadeli borçlar' },
  ],
};

/**
 * The two lists of totals differ in how income is recorded: a business book has purchases, sales
 * and other income, a freelance one just the income that was collected.
 */
const BUSINESS_TOTALS: Section['fields'] = [
  { name: 'purchasesMinor', label: 'Dönem içi emtia alışları' },
  { name: 'salesMinor', label: 'Satışlar' },
  { name: 'otherIncomeMinor', label: 'Diğer hasılat' },
];
const FREELANCE_TOTALS: Section['fields'] = [
  { name: 'collectedIncomeMinor', label: 'Tahsil edilen hasılat' },
];

/** What the user may enter for a book of that type. */
export const sectionsFor = (bookType: BookType): readonly Section[] => {
  // Every type of book other than 'serbest_meslek' is handled as a business book.
  const freelance = bookType === 'serbest_meslek';
  const totals: Section = {
    title: 'Dönem toplamları',
    description: 'Yalnız aralıkta defter kaydı yoksa kullanılır. Boş alan sıfır sayılmaz.',
    fields: [
      ...(freelance ? FREELANCE_TOTALS : BUSINESS_TOTALS),
      { name: 'expensesMinor', label: 'Giderler' },
      { name: 'vatCalculatedMinor', label: 'Hesaplanan KDV' },
      { name: 'vatDeductibleMinor', label: 'İndirilecek KDV' },
      { name: 'withholdingMinor', label: 'Kesilen stopaj' },
    ],
  };
  // A freelance book has no stock, so the inventory section is dropped. That makes 9 fields for
  // freelance and 13 for business; the form doesn't touch the saved values of the rest.
  return freelance ? [BALANCES, totals] : [INVENTORY, BALANCES, totals];
};
