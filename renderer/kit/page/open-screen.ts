import { defaultStringifySearch } from '@tanstack/react-router';
import { createContext } from 'react';

type Search = Readonly<Record<string, string>>;

/** Where something can be seen or done, and of which company and period it is. */
export interface Place {
  rota: string;
  arama?: Search;
  sirket?: string | null;
  donem?: string | null;
}

/** How the window's frame follows a place, and whether it shows that very one. */
export const PlaceContext = createContext<{ open(place: Place): void; isShown(place: Place): boolean }>({
  open: ({ rota, arama }) => openScreen(rota, arama),
  isShown: () => false,
});

/** Leads to a screen from parts that stand outside the router, too. */
export function openScreen(path: string, search: Search = {}): void {
  window.location.hash = path + defaultStringifySearch({ ...search });
}
