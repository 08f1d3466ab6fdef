/*
 * Checks that Pager leaves a page that no longer exists: at offset 100 of 100 rows it asks for
 * floor(99 / 50) × 50 = 50.
 */
import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Pager } from './pager.tsx';

test('a list whose last page lost its only row goes back to the page before', () => {
  const onOffset = vi.fn();
  const page = { offset: 100, pageSize: 50, onOffset };
  const { rerender } = render(<Pager {...page} shown={1} total={101} />);
  expect(onOffset).not.toHaveBeenCalled();
  rerender(<Pager {...page} shown={0} total={100} />);
  expect(onOffset.mock.calls).toEqual([[50]]);
});
