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

function Note({ saved, version }: { saved: string; version: number }) {
  const [text, setText, { begin, overtaken }] = useKeptEntries('banka.not', saved, { version });
  return (
    <>
      <input value={text} onChange={(event) => setText(event.target.value)} />
      {overtaken && <p>{`Yazmaya başlarken: ${overtaken.start}`}</p>}
      <button type="button" onClick={() => begin(text)}>
        Kaydedildi
      </button>
    </>
  );
}

test('what was typed outlives a version that somebody else saved, and not the own one', () => {
  const { rerender } = renderInKit(<Note saved="ilk" version={1} />);
  const shown = () => screen.getByRole<HTMLInputElement>('textbox').value;
  const type = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } });
  type('benim');
  rerender(<Note saved="onun" version={2} />);
  type('benim notum');
  expect([shown(), screen.queryByText('Yazmaya başlarken: ilk') !== null]).toEqual(['benim notum', true]);
  fireEvent.click(screen.getByRole('button'));
  rerender(<Note saved="Benim notum" version={3} />);
  expect([shown(), screen.queryByText(/Yazmaya/)]).toEqual(['Benim notum', null]);

  type('Benim notu');
  type('Benim notum');
  rerender(<Note saved="onunki" version={4} />);
  expect(shown()).toBe('onunki');
});
