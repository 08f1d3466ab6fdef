/*
 * Checks without any page how a typed port and password become the input of the save, and how the
 * port reacts to a change of the security mode.
 */
import { expect, test } from 'vitest';
import { type SharingState, settingsInput, withSecurity } from './form-state.ts';

/**
 * The port is the usual one of 'starttls', so it counts as not typed by the user.
 */
const state: SharingState = {
  emailChannel: null,
  whatsappMode: 'sor',
  fromName: '',
  fromAddress: '',
  host: '',
  username: '',
  password: '',
  port: '587',
  security: 'starttls',
  clearPassword: false,
};

test('the port follows the security mode until one is typed', () => {
  expect(withSecurity(state, 'ssl').port).toBe('465');
  expect(withSecurity({ ...state, port: '' }, 'ssl').port).toBe('465');
  expect(withSecurity({ ...state, port: '2525' }, 'ssl').port).toBe('2525');
});

test('only an empty port takes the usual one, a mistyped one is refused; a password is sent only when typed', () => {
  // An inner space fails the test for digits, so '58 7' gives 0 and is not read as 587.
  expect(
    ['', '58 7', 'abc', '2525'].map((port) => settingsInput({ ...state, port }, null).smtp.port),
  ).toEqual([null, 0, 0, 2525]);
  expect(settingsInput(state, null).smtp).not.toHaveProperty('password');
});
