import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { renderInKit } from '../testing/kit-frame.tsx';
import {
  forgetCompanyEntries,
  type KeptEntries,
  KeptEntriesContext,
  useKeptEntries,
} from './kept-entries.ts';

function Page() {
  const [text, setText, { begin }] = useKeptEntries('uyum.kdv', 'boş');
  return (
    <>
      <input value={text} onChange={(event) => setText(event.target.value)} />
      <button type="button" onClick={() => begin('kayıt')}>
        Kaydı aç
      </button>
    </>
  );
}

test('a page that was left still has what was typed there, for its own company only', () => {
  const entries: KeptEntries = new Map();
  const window = (companyId: string, page = true) => (
    <KeptEntriesContext value={{ entries, companyId }}>{page && <Page />}</KeptEntriesContext>
  );
  const { rerender } = renderInKit(window('ada'));
  const shown = () => screen.getByRole<HTMLInputElement>('textbox').value;
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '1.250,00' } });
  rerender(window('ada', false));
  rerender(window('ada'));
  expect(shown()).toBe('1.250,00');
  rerender(window('deniz'));
  expect(shown()).toBe('boş');
  rerender(window('ada'));
  expect(shown()).toBe('1.250,00');

  // What nobody typed isn't kept.
  fireEvent.click(screen.getByRole('button'));
  expect(shown()).toBe('kayıt');
  rerender(window('ada', false));
  rerender(window('ada'));
  expect(shown()).toBe('boş');

  fireEvent.change(screen.getByRole('textbox'), { target: { value: '7' } });
  forgetCompanyEntries(entries, 'ada');
  expect(entries.size).toBe(0);
});
