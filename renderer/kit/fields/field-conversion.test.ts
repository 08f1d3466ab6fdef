/*
 * Checks that converting form texts collects a message for each refused field while every call
 * still returns a value, and that the issues inside a ZvError are mapped to their fields.
 */
import { expect, test } from 'vitest';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type FieldErrorMap, fieldErrorsOf, requiredMoney, requiredRate } from './field-conversion.ts';

test('a form learns at once of every field that can not be read', () => {
  const errors: FieldErrorMap = {};
  const minor = [
    requiredMoney(errors, 'tutar', '1.234,56', 'Tutarı yazın.'),
    requiredMoney(errors, 'bos', '', 'Tutarı yazın.'),
    requiredMoney(errors, 'sifir', '0', 'Sıfırdan büyük yazın.', { positive: true }),
    requiredMoney(errors, 'bozuk', '12,345', 'Tutarı yazın.'),
  ];
  // Only the first text is accepted; the other three give the fallback 0 and leave their message
  // in errors.
  expect(minor).toEqual([123456, 0, 0, 0]);
  expect(requiredRate(errors, 'oran', '%36,5', 'Oranı yazın.')).toBe('0.365000');
  expect(requiredRate(errors, 'eksi', '-5', 'Oranı yazın.')).toBe('0.000000');
  expect(errors).toEqual({
    bos: 'Tutarı yazın.',
    sifir: 'Sıfırdan büyük yazın.',
    bozuk: 'Tutarda kuruş için en fazla iki hane yazılabilir (örneğin 1.234,56).',
    eksi: 'Oran negatif olamaz.',
  });
});

test('of two refusals at one field the first counts', () => {
  const issues = ['İlk', 'İkinci'].map((message) => ({ path: 'ad', message }));
  expect(fieldErrorsOf(new ZvError('DOGRULAMA', null, { issues }))).toEqual({ ad: 'İlk' });
  // The same issues under another error code give no field messages.
  expect(fieldErrorsOf(new ZvError('IC_HATA', null, { issues }))).toEqual({});
});
