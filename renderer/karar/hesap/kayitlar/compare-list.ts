// The saved calculations that are to be compared; the list outlives the screen and the program.

import { useState } from 'react';
import { z } from 'zod';
import {
  HESAP_COMPARE_MAX,
  HESAP_KIND_LABELS,
  HESAP_KINDS,
  type HesapKind,
} from '#shared/karar/hesap/kinds.ts';
import { parseJson } from '#shared/wire/parse-json.ts';

const STORAGE_KEY = 'karar.hesap.karsilastirma';

const listSchema = z.object({ kind: z.enum(HESAP_KINDS).nullable(), ids: z.array(z.string()) });
type CompareList = z.output<typeof listSchema>;
const EMPTY: CompareList = { kind: null, ids: [] };

/**
 * Parsed content that doesn't fit the schema counts as an empty list, since `safeParse` reports a
 * failure without throwing.
 */
const stored = (): CompareList =>
  listSchema.safeParse(parseJson(localStorage.getItem(STORAGE_KEY) ?? '')).data ?? EMPTY;

/**
 * Leaves the given list untouched and returns the next one with the message to show. The order of
 * checks matters: a change of kind comes before the size limit, so a full list can still be
 * restarted with another kind.
 */
export function withAdded(list: CompareList, kind: HesapKind, id: string): [CompareList, message: string] {
  if (list.ids.includes(id)) return [list, 'Bu hesap zaten karşılaştırma listesinde.'];
  if (list.kind && list.kind !== kind)
    return [
      { kind, ids: [id] },
      `Karşılaştırma listesi ${HESAP_KIND_LABELS[kind]} için yeniden başlatıldı; yalnız aynı türden hesaplar karşılaştırılır.`,
    ];
  if (list.ids.length >= HESAP_COMPARE_MAX)
    return [
      list,
      `Karşılaştırma listesinde en fazla ${HESAP_COMPARE_MAX} hesap bulunabilir; önce birini çıkarın.`,
    ];
  return [
    { kind, ids: [...list.ids, id] },
    `Karşılaştırma listesine eklendi (${list.ids.length + 1} hesap).`,
  ];
}

export function useCompareList() {
  // Passed as a function, so storage is read for the first render only.
  const [list, setList] = useState(stored);
  function write(next: CompareList): void {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(next));
    setList(next);
  }
  return {
    list,
    add(kind: HesapKind, id: string): string {
      // Starts from storage rather than from `list`, so entries written through another use of the
      // hook aren't overwritten by an older state.
      const [next, message] = withAdded(stored(), kind, id);
      write(next);
      return message;
    },
    remove(id: string): void {
      const { kind, ids } = stored();
      const rest = ids.filter((other) => other !== id);
      // Removing the last id also clears the kind, so the next calculation may be of any kind
      // without a restart message.
      write(rest.length ? { kind, ids: rest } : EMPTY);
    },
    clear: () => write(EMPTY),
  };
}
