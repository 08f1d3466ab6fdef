import { type Query, QueryClient } from '@tanstack/react-query';

/** The main process answers without a network and says itself when data has changed. */
const defaults = { networkMode: 'always', retry: false } as const;

/** The window's one cache of answers. */
export const createQueryCache = () =>
  new QueryClient({
    defaultOptions: { queries: { ...defaults, refetchOnWindowFocus: false }, mutations: defaults },
  });

/** The operation whose answer a cached query holds. */
export const operationOf = ({ queryKey: [name] }: Pick<Query, 'queryKey'>) =>
  typeof name === 'string' ? name : undefined;

/** Who is signed in; read anew whenever that may have changed. */
const SESSION: readonly string[] = ['auth.status'];

/** What the window's frame shows: the same answer whether or not the temporary company is selected. */
const FRAME: readonly string[] = [
  ...SESSION,
  'menu.get',
  'settings.get',
  'settings.getLogo',
  'system.ping',
  'companies.list',
  'companies.get',
  'periods.list',
];

const allBut = (kept: readonly string[]) => ({
  predicate: (query: Query) => !kept.includes(operationOf(query) ?? ''),
});

/** Drops every answer, also those under way: the next user must not see this one's figures. */
export const forgetUser = (cache: QueryClient) => cache.removeQueries(allBut(SESSION));

/** Asks anew for what is on screen: what was asked while the session was locked has been refused. */
export const refreshAnswers = (cache: QueryClient) => cache.invalidateQueries(allBut(SESSION));

/** Drops every answer, also those under way, and asks anew for what is on screen. */
export function forgetCompanyData(cache: QueryClient): Promise<void> {
  cache.removeQueries({ type: 'inactive' });
  return cache.resetQueries(allBut(FRAME));
}
