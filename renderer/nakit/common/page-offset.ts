import { useState } from 'react';

/** Where the page of a long list begins; with another choice of what it holds it begins anew. */
export function usePageOffset(choice: object): [offset: number, setOffset: (offset: number) => void] {
  const chosen = JSON.stringify(choice);
  const [page, setPage] = useState({ chosen, offset: 0 });
  return [page.chosen === chosen ? page.offset : 0, (offset) => setPage({ chosen, offset })];
}
