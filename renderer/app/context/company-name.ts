import { useAppContext } from './app-context.ts';

/** Names the company of a row where rows may be of several. */
export function useCompanyName(): (id: string | null) => string | null {
  const { companies } = useAppContext();
  return (id) => (companies.length > 1 && companies.find((company) => company.id === id)?.name) || null;
}
