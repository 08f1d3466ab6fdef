import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from '@tanstack/react-router';
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useUrlFilters } from './url-filters.ts';

let set: ReturnType<typeof useUrlFilters>[1] = () => {};
function List() {
  const [filters, setFilters] = useUrlFilters();
  set = setFilters;
  return <p>{JSON.stringify(filters)}</p>;
}

test('filters stand in the address without the empty ones, and numbers are none', async () => {
  const root = createRootRoute();
  const list = createRoute({ getParentRoute: () => root, path: '/banka/bankalar', component: List });
  const history = createMemoryHistory({ initialEntries: ['/banka/bankalar?sayfa=3&ara=2025'] });
  render(<RouterProvider router={createRouter({ routeTree: root.addChildren([list]), history })} />);
  await screen.findByText('{}');

  await act(async () => set({ durum: 'aktif', ara: '', tum: true, eski: false }));
  await screen.findByText('{"durum":"aktif","tum":true}');
  expect(history.location.href).toBe('/banka/bankalar?durum=aktif&tum=true');
  await act(async () => set({ ara: '2025' }, { replace: false }));
  await screen.findByText('{"ara":"2025"}');
  await act(async () => history.back());
  await screen.findByText('{"durum":"aktif","tum":true}');
});
