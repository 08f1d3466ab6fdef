import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { type ApplicabilityResult, applicabilityTag } from '#shared/uyum/applicability/applicability.ts';
import { useAppContext } from './app-context.ts';

/** How the books of the selected period are kept, else the company's; none while no single company is selected. */
export function useBookType(): BookType | null {
  const { company, period } = useAppContext();
  return period?.bookType ?? company?.bookType ?? null;
}

/** Whether an item of the applicability table concerns the selected company. */
export function useKalemDurumu(code: string): ApplicabilityResult | null {
  const bookType = useBookType();
  return bookType && applicabilityTag(code, bookType);
}
