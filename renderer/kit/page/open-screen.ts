import { defaultStringifySearch } from '@tanstack/react-router';

/** Leads to a screen from parts that stand outside the router, too. */
export function openScreen(path: string, search: Readonly<Record<string, string>> = {}): void {
  window.location.hash = path + defaultStringifySearch({ ...search });
}
