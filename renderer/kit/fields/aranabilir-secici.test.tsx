/*
 * Drives the searchable list by keyboard alone in a popover that stays open, with one refused
 * choice between two free ones, and compares the values picked.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '../testing/kit-frame.tsx';
import { AranabilirSecici } from './aranabilir-secici.tsx';

const user = userEvent.setup();
const option = (value: string, label: string, disabledReason?: string) => ({
  value,
  label,
  group: 'para',
  ...(disabledReason && { disabledReason }),
});

test('the arrow keys stop at both ends and pass what can not be chosen; typing finds a choice', async () => {
  const picked: string[] = [];
  renderInKit(
    <AranabilirSecici
      open
      onOpenChange={() => {}}
      label="Para birimi"
      options={[option('usd', 'ABD doları'), option('eur', 'Euro', 'Dolu'), option('isk', 'İzlanda kronu')]}
      groups={[{ value: 'para', label: 'Para birimleri' }]}
      selected={[]}
      onPick={(value) => picked.push(value)}
      searchPlaceholder="Ara"
      trigger={<button type="button">Seç</button>}
    />,
  );
  const search = await screen.findByRole('combobox');
  // The first Enter finds nothing active. ArrowUp then starts at usd and stays there; ArrowDown
  // passes over the refused eur to isk and stays there.
  await user.type(search, '{Enter}{ArrowUp}{ArrowUp}{Enter}{ArrowDown}{ArrowDown}{Enter}');
  // Only the refused eur matches, so nothing is active and Enter picks nothing.
  await user.type(search, 'eur{Enter}');
  await user.clear(search);
  await user.type(search, 'izl{Enter}');
  expect(picked).toEqual(['usd', 'isk', 'isk']);
});
