/*
 * Checks small page parts together: how a note's text is split and unfolded, which reason a closed
 * action gives, how initials are formed and how a list copes with repeated texts. Tests that
 * render more than once clean up in between, since `screen` searches the whole document.
 */
import { cleanup, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { BulletList } from '../fields/bullet-list.tsx';
import { Notice } from '../fields/notice.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { ActionButton } from './action-button.tsx';
import { initialsOf } from './avatar.tsx';
import { splitNoteText } from './note-text.ts';

// The cut falls at a semicolon or at a full stop after at least four letters. "md." has two and
// "5." none, so the last text stays whole, without an added full stop.
test.each([
  [
    'Oranlar TCMB bülteninden okunur; istenirse elle yazılır.',
    'Oranlar TCMB bülteninden okunur.',
    'İstenirse elle yazılır.',
  ],
  ['Vergi levhası okunur. Sonra onaylanır.', 'Vergi levhası okunur.', 'Sonra onaylanır.'],
  ['VUK md. 177 ve 5. fıkra uygulanır', 'VUK md. 177 ve 5. fıkra uygulanır', ''],
])('the note "%s" shows its first clause', (text, summary, detail) => {
  expect(splitNoteText(text)).toEqual({ summary, detail });
});

test('a folded note opens its detail; one without a detail has nothing to open', async () => {
  renderInKit(<Notice collapsible>Tutar tahminidir; kesin değer kapanıştan sonra gelir.</Notice>);
  expect(screen.queryByText('Kesin değer kapanıştan sonra gelir.')).toBeNull();
  await userEvent.click(screen.getByRole('button', { name: 'Ayrıntı' }));
  expect(screen.getByText('Kesin değer kapanıştan sonra gelir.')).toBeTruthy();
  cleanup();
  renderInKit(<Notice collapsible>Tutar tahminidir.</Notice>);
  expect(screen.queryByRole('button')).toBeNull();
});

test('a closed action says why: the module first, then the permission, then its own reason', () => {
  const action = (
    <ActionButton permission="create" module="banka" disabledReason="Dönem seçin.">
      Ekle
    </ActionButton>
  );
  const reasonFor = (user: Parameters<typeof renderInKit>[1]) => {
    renderInKit(action, user);
    const reason = screen.getByRole('note').getAttribute('aria-label');
    cleanup();
    return reason;
  };
  // Each call removes one obstacle: first the module is closed, then it is open but the role lacks
  // the permission, and at last only the action's own reason is left.
  expect(reasonFor({ role: 'izleyici' })).toBe('Bu işlem için Banka modülünün açık olması gerekir.');
  expect(reasonFor({ role: 'izleyici', modules: ['banka'] })).toBe(
    "Bu işlem için 'Kayıt ekleme' yetkisi gerekir.",
  );
  expect(reasonFor({ modules: ['banka'] })).toBe('Dönem seçin.');
});

// Only the first and last words count, so "can" gives no letter. Turkish casing turns "i" into
// "İ", and a blank name gives a question mark.
test.each([
  ['ibrahim can şahin', 2, 'İŞ'],
  ['ibrahim can şahin', 1, 'İ'],
  ['  ', 2, '?'],
])('the initials of "%s" are, at most %i, %s', (name, most, initials) => {
  expect(initialsOf(name, most)).toBe(initials);
});

// Two rows with the same React key could leave a stale one behind after the update, which the text
// of the whole list would show.
test('a list that held a text twice shows only what it holds now', () => {
  const { container, rerender } = renderInKit(
    <BulletList items={['Kur eksik', 'Kur eksik', 'Vade']} emptyText="" />,
  );
  rerender(<BulletList items={['Vade']} emptyText="" />);
  expect(container.querySelector('ul')?.textContent).toBe('Vade');
});
