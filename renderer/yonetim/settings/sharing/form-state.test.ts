import { expect, test } from 'vitest';
import { type SharingState, settingsInput, withSecurity } from './form-state.ts';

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

test('a port that is no number is sent as none, a password only when one was typed', () => {
  expect(settingsInput({ ...state, port: 'abc' }, null).smtp).toMatchObject({ port: null });
  expect(settingsInput(state, null).smtp).not.toHaveProperty('password');
});
