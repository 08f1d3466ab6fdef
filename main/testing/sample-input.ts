import { z } from 'zod';

/** Values among which nearly every field of a contract finds one that it accepts. */
const LEAVES: readonly unknown[] = [
  'Örnek metin',
  '2025-06-15',
  '2025-06',
  '2025/12',
  '2025-Q1',
  '08:30',
  'TRY',
  'ornek',
  'ornek@ornek.com',
  '1234567890',
  '62.01',
  '100',
  '1',
  '0'.repeat(26),
  'a'.repeat(32),
  'a'.repeat(64),
  '{}',
  '/ornek',
  '#0F2A47',
  1,
  2025,
  0,
  true,
  {},
  null,
];

/**
 * An input that the schema accepts, made from its fields alone; ids and other given values are taken from `ids` by name.
 * What may be left out is left out, unless `ids` names it.
 */
export function sampleInput(schema: z.core.$ZodType, ids: Readonly<Record<string, unknown>>): unknown {
  return sampleOf(schema, '', ids);
}

function sampleOf(schema: z.core.$ZodType, field: string, ids: Readonly<Record<string, unknown>>): unknown {
  const id = ids[field] ?? ids.id;
  if (/(^i|I)ds?$/.test(field) && z.safeParse(schema, id).success) return id;
  if (field in ids && z.safeParse(schema, id).success) return id;
  if (schema instanceof z.ZodObject) {
    const fields = Object.entries<z.core.$ZodType>(schema.shape)
      .filter(([name, inner]) => name in ids || !z.safeParse(inner, undefined).success)
      .map(([name, inner]) => [name, sampleOf(inner, name, ids)]);
    return Object.fromEntries(fields);
  }
  if (schema instanceof z.ZodArray) return [sampleOf(schema.element, field, ids)];
  if (schema instanceof z.ZodPipe) return sampleOf(schema.in, field, ids);
  if (schema instanceof z.ZodEnum) return schema.options[0];
  if (schema instanceof z.ZodLiteral) return [...schema.values][0];
  if (schema instanceof z.ZodOptional || schema instanceof z.ZodNullable || schema instanceof z.ZodDefault)
    return sampleOf(schema.unwrap(), field, ids);
  if (schema instanceof z.ZodUnion) {
    const samples = schema.options.map((option) => sampleOf(option, field, ids));
    return samples.find((sample) => z.safeParse(schema, sample).success);
  }
  return LEAVES.find((leaf) => z.safeParse(schema, leaf).success);
}
