import { expect, expectTypeOf, test } from 'vitest';
import { z } from 'zod';
import { optionalText } from '#shared/contracts/fields.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { WriteInput } from '../../app/api/hooks.ts';
import { heldBeside, readForm } from './record-values.ts';

test('a correction keeps what its form has no field for, and empties what was emptied in a field', () => {
  const input = z.object({
    id: z.string(),
    version: z.int(),
    name: z.string(),
    branch: optionalText(100),
    note: optionalText(100),
    tags: z.array(z.string()).optional(),
  });
  const fields = [
    { key: 'name', kind: 'text' },
    { key: 'note', kind: 'textarea' },
  ];
  const row = {
    id: 'a',
    version: 3,
    name: 'Eski',
    branch: 'Kadıköy',
    note: 'Silinecek',
    tags: 'okunan metin',
    daysLeft: 4,
  };
  const read = readForm(fields, { name: 'Yeni', note: '' }, input, heldBeside(fields, input, row));
  expect(read.errors).toEqual({});
  expect(read.payload).toEqual({ id: 'a', version: 3, name: 'Yeni', branch: 'Kadıköy', note: undefined });
  expect(heldBeside(fields, input, null)).toEqual({});
});

test('a typed correction that may leave out a field is refused by the compiler', () => {
  expectTypeOf<OperationInput<'cheques.update'>>().not.toExtend<WriteInput<'cheques.update'>>();
  expectTypeOf<OperationInput<'cheques.create'>>().toExtend<WriteInput<'cheques.create'>>();
});
