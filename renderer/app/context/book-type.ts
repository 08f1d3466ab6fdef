import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { type ApplicabilityResult, applicabilityTag } from '#shared/uyum/applicability/applicability.ts';
import { useAppContext } from './app-context.ts';

/** The kind of books of the selected company; none while no single company is selected. */
export const useBookType = (): BookType | null => useAppContext().company?.bookType ?? null;

/** Whether an item of the applicability table concerns the selected company. */
export function useKalemDurumu(code: string): ApplicabilityResult | null {
  const bookType = useBookType();
  return bookType && applicabilityTag(code, bookType);
}
