import { createContext, useContext } from 'react';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';

/** The selection "Tüm şirketler". */
export const ALL_COMPANIES = 'tumu';

/** The company and period of the top bar, on which every screen works. */
export interface AppContextValue {
  /** A company's id or `ALL_COMPANIES`. */
  companyId: string;
  company: Company | undefined;
  companies: readonly Company[];
  /** false when the user chose to stay, or the company can't be opened. */
  setCompanyId(id: string): Promise<boolean>;
  periodId: string | null;
  period: FiscalPeriod | undefined;
  /** Of the selected company, newest first. */
  periods: readonly FiscalPeriod[];
  setPeriodId(id: string | null): void;
  /** The temporary company is selected. */
  geciciSecili: boolean;
  /** Leaves the temporary company, whose data goes with it, if the user agrees; true at once elsewhere. */
  geciciAyrilmaOnayi(): Promise<boolean>;
}

export const AppContext = createContext<AppContextValue | null>(null);

export function useAppContext(): AppContextValue {
  const value = useContext(AppContext);
  if (!value) throw new Error('useAppContext yalnız AppContextProvider içinde kullanılabilir.');
  return value;
}
