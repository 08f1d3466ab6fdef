/**
 * Turns the ids of banks and companies into names to show, looked up in maps that are built once
 * for each labeler.
 */
export interface Lookups {
  banks?: readonly { id: string; name: string; shortName: string | null }[] | undefined;
  companies?: readonly { id: string; name: string; sortOrder?: number | null }[] | undefined;
}

/** Names the banks and companies to which records refer. */
export interface Labeler {
  bank(id: string | null | undefined): string;
  company(id: string): string;
}

export function makeLabeler({ banks = [], companies = [] }: Lookups = {}): Labeler {
  // An empty short name gives way to the full one, just as null does.
  const bankNames = new Map(banks.map((bank) => [bank.id, bank.shortName || bank.name]));
  const companyNames = new Map(companies.map((company) => [company.id, company.name]));
  return {
    bank(id) {
      if (!id) return 'Banka belirtilmedi';
      // Without a bank list the id itself is shown; with one, an id it lacks reads “Banka”.
      return bankNames.size ? (bankNames.get(id) ?? 'Banka') : id;
    },
    company: (id) => companyNames.get(id) ?? id,
  };
}

/** Names everything by its id. */
export const PLAIN_LABELER = makeLabeler();
