/*
 * Tests the window's size rules as plain functions first, then a whole window with a form in it.
 * The last test follows one size from storage to the screen and back, and one unsaved input from
 * the form through the window to the question before closing.
 */
import { fireEvent, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { Input } from '../primitives/input.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { boyutSinirla, saklananBoyut } from './boyut.ts';
import { PencereCercevesi } from './pencere-cercevesi.tsx';
import { PencereFormKabugu } from './pencere-form-kabugu.tsx';

const KEY = 'zv.pencere.boyut.sirket';
const user = userEvent.setup();
beforeEach(() => localStorage.clear());

// An edge of 16 pixels stays free on both sides, so a screen of 1000 allows 1000 - 32 = 968. The
// height 400.4 is within 320 and 768 and is just rounded.
test.each([
  ['smaller than the least', { genislik: 10, yukseklik: 10 }, { genislik: 420, yukseklik: 320 }],
  ['larger than the screen', { genislik: 9999, yukseklik: 400.4 }, { genislik: 968, yukseklik: 400 }],
])('a window %s is fitted', (_, wanted, fitted) => {
  expect(boyutSinirla(wanted, { genislik: 1000, yukseklik: 800 })).toEqual(fitted);
});

test('a screen narrower than the least size gets the largest window that fits', () => {
  const viewport = { genislik: 300, yukseklik: 20 };
  // The screen's limit beats the least size: 300 - 32 = 268 although 420 is the least. For the
  // height, 20 - 32 would be negative and is held at 0.
  expect(boyutSinirla({ genislik: 500, yukseklik: 500 }, viewport)).toEqual({ genislik: 268, yukseklik: 0 });
});

// null is read as an empty text, which like `x` fails to parse. The others parse, but lack two
// finite numbers above 0.
test.each([null, '', 'x', 'null', '{}', '{"genislik":0,"yukseklik":5}', '{"genislik":"9","yukseklik":5}'])(
  'the stored text %j is no size',
  (text) => expect(saklananBoyut(text)).toBeNull(),
);

function CompanyWindow() {
  const [open, setOpen] = useState(true);
  const [name, setName] = useState('');
  return (
    <PencereCercevesi
      open={open}
      onOpenChange={setOpen}
      title="Şirket"
      boyutAnahtari="sirket"
      submitLabel="Şirketi ekle"
      closeWarning="Yazdıklarınız kaybolur."
    >
      <PencereFormKabugu submitting={false} dirty={name !== ''} onSubmit={() => {}} onOpenChange={setOpen}>
        <Input aria-label="Unvan" value={name} onChange={(event) => setName(event.target.value)} />
      </PencereFormKabugu>
    </PencereCercevesi>
  );
}

test('a window asks before it closes over what was typed, and takes its size from the arrow keys', async () => {
  // Must be stored before the window is drawn, because the size is read when it opens and not
  // again while it stays open.
  localStorage.setItem(KEY, '{"genislik":600,"yukseklik":400}');
  renderInKit(<CompanyWindow />);
  const box = screen.getByRole('dialog', { name: 'Şirket' });
  expect(box.style.width).toBe('600px');
  const handle = screen.getByRole('button', { name: /^Pencereyi boyutlandır/ });
  // One key press adds 24 pixels to the shown width, 600 + 24 = 624, and stores the result at
  // once.
  fireEvent.keyDown(handle, { key: 'ArrowRight' });
  expect(box.style.width).toBe('624px');
  expect(localStorage.getItem(KEY)).toBe('{"genislik":624,"yukseklik":400}');

  // The form's own label would be `Kaydet`; the one given to the window takes its place.
  expect(screen.getByRole('button', { name: 'Şirketi ekle' })).toBeTruthy();
  await user.type(screen.getByLabelText('Unvan'), 'Ada');
  // The typed name made the form dirty, which it reported to the window, so Escape brings up the
  // question instead of closing.
  await user.keyboard('{Escape}');
  const question = within(screen.getByRole('alertdialog'));
  question.getByText('Yazdıklarınız kaybolur.');
  await user.click(question.getByRole('button', { name: 'Değişiklikleri bırak' }));
  expect(screen.queryByRole('dialog')).toBeNull();
});
