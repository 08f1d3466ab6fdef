/*
 * Checks both ways of sealing a secret, with a key that lives in memory and with the key store of
 * the test shell. Each test seals bytes and opens them again, then takes away what opening needs:
 * the right key, an unchanged blob or the store itself.
 */
import { expect, test } from 'vitest';
import { testShell } from '../testing/test-shell.ts';
import { createMemoryKeyProtector, createSafeStorageProtector } from './key-protector.ts';

/**
 * 255 and a closing 200 are not valid UTF-8, so bytes passed through plain text instead of base64
 * would come back changed.
 */
const secret = Uint8Array.of(0, 255, 10, 200);

test('a secret sealed in memory opens in the same run only, and never unnoticed when changed', () => {
  const protector = createMemoryKeyProtector();
  const blob = protector.protect(secret);
  expect([...protector.unprotect(blob)]).toEqual([...secret]);
  expect([...protector.unprotect(protector.protect(new Uint8Array()))]).toEqual([]);
  expect(protector.protect(secret)).not.toEqual(blob);
  expect(() => createMemoryKeyProtector().unprotect(blob)).toThrow();
  // Flips the lowest bit of the last byte; a single changed bit must be enough to make opening
  // fail.
  expect(() => protector.unprotect(blob.with(-1, (blob.at(-1) ?? 0) ^ 1))).toThrow();
});

test('the system key store keeps any bytes, and says so when it is not there', () => {
  const shell = testShell();
  const protector = createSafeStorageProtector(shell.secrets);
  const blob = protector.protect(secret);
  expect([...protector.unprotect(blob)]).toEqual([...secret]);
  shell.secretsAvailable = false;
  expect(protector.available()).toBe(false);
  for (const use of [() => protector.protect(secret), () => protector.unprotect(blob)])
    expect(use).toThrow('İşletim sisteminin anahtar deposu kullanılamıyor.');
});
