/*
 * Keeps the sheet, heading row and column mapping of a picked list, together with the rows they
 * refer to. Choosing a sheet fetches its rows first; a heading row or a column is changed on the
 * spot.
 */
import { useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import type { MutabakatSutunu } from '#shared/beyanname/mutabakat/columns.ts';
import { detectMutabakatLayout, mappingOfHeadings } from '#shared/beyanname/mutabakat/layout.ts';
import type { MutabakatSecimi } from '#shared/contracts/beyanname/mutabakat.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

type Head = MutabakatSecimi['sampleRows'];

/** Another sheet or row of headings has other columns: they are recognised anew. */
const layoutAt = (sheetIndex: number, head: Head, headerRow: number) => ({
  sheetIndex,
  headerRow,
  mapping: mappingOfHeadings(head[headerRow] ?? [], head.slice(headerRow + 1)),
});

/** Where the invoices stand in a picked list: as it was recognised, until the user says otherwise. */
export function useListLayout(companyId: string, { token, suggestion, sampleRows }: MutabakatSecimi) {
  // Held in state to keep one identity: `changed` compares by reference, so any correction counts,
  // even one that is undone by hand.
  const [first] = useState(() => suggestion ?? layoutAt(0, sampleRows, 0));
  const [layout, setLayout] = useState(first);
  const [head, setHead] = useState(sampleRows);
  const sheet = useApiMutation('mutabakat.sayfa', {
    onSuccess({ sampleRows: rows }, { sheetIndex }) {
      setHead(rows);
      const found = detectMutabakatLayout(rows);
      // The chosen sheet's index must come after the spread, as detection saw only that sheet's
      // rows.
      setLayout(found ? { ...found, sheetIndex } : layoutAt(sheetIndex, rows, 0));
    },
    onError: notifyError,
  });
  return {
    layout,
    head,
    changed: layout !== first,
    chooseSheet: (sheetIndex: number) => sheet.mutate({ companyId, token, sheetIndex }),
    // Recognises the columns again, which discards mappings made by hand.
    chooseHeaderRow: (headerRow: number) => setLayout(layoutAt(layout.sheetIndex, head, headerRow)),
    mapColumn: (key: MutabakatSutunu, column: number | null) =>
      setLayout({ ...layout, mapping: { ...layout.mapping, [key]: column } }),
  };
}
