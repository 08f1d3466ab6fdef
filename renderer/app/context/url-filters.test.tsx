/*
 * Runs the filter hook inside a real router with an in-memory history, since its behaviour shows
 * only in the address, the history steps and the scrolling. A small component prints the filters
 * it reads and hands its setter out to the tests.
 */
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from '@tanstack/react-router';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useUrlFilters } from './url-filters.ts';

let set: ReturnType<typeof useUrlFilters>[1] = () => {};
function List() {
  const [filters, setFilters] = useUrlFilters();
  // Renewed at each render, so a test must wait for the screen before it calls the setter.
  set = setFilters;
  return <main id="icerik">{JSON.stringify(filters)}</main>;
}

test('filters stand in the address without the empty ones, and numbers are none', async () => {
  const root = createRootRoute();
  const list = createRoute({ getParentRoute: () => root, path: '/banka/bankalar', component: List });
  // The router parses both values as numbers, so neither passes the filter and '{}' is drawn.
  const history = createMemoryHistory({ initialEntries: ['/banka/bankalar?sayfa=3&ara=2025'] });
  render(<RouterProvider router={createRouter({ routeTree: root.addChildren([list]), history })} />);
  await screen.findByText('{}');

  await act(async () => set({ durum: 'aktif', ara: '', tum: true, eski: false }));
  await screen.findByText('{"durum":"aktif","tum":true}');
  expect(history.location.href).toBe('/banka/bankalar?durum=aktif&tum=true');
  // This '2025' is a string and survives the address, as the router quotes text that would
  // otherwise read as a number. The pushed step is what back() undoes below.
  await act(async () => set({ ara: '2025' }, { replace: false }));
  await screen.findByText('{"ara":"2025"}');
  await act(async () => history.back());
  await screen.findByText('{"durum":"aktif","tum":true}');
});

test('narrowing a list leaves the screen where it was scrolled to, a step to another page begins at its top', async () => {
  const root = createRootRoute();
  const list = createRoute({ getParentRoute: () => root, path: '/', component: List });
  const router = createRouter({
    routeTree: root.addChildren([list]),
    history: createMemoryHistory(),
    scrollRestoration: true,
    scrollToTopSelectors: ['#icerik'],
  });
  const toTop = vi.spyOn(Element.prototype, 'scrollTo').mockImplementation(() => {});
  render(<RouterProvider router={router} />);
  await screen.findByText('{}');
  // Forgets the calls of the first drawing, so that only those of the setter count.
  toTop.mockClear();
  await act(async () => set({ ara: 'kasa' }));
  await screen.findByText('{"ara":"kasa"}');
  expect(toTop).not.toHaveBeenCalled();
  await act(async () => set({ belge: '7' }, { replace: false }));
  await screen.findByText('{"belge":"7"}');
  expect(toTop).toHaveBeenCalled();
});
