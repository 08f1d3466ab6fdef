/*
 * Holds each contract in allContracts to common rules for its name, sentences, month and audit
 * fields. A contract added to that list is tested without a change here.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import type { ProcedureContract } from './define.ts';
import { allContracts } from './registry.ts';

const LONGEST_NAME = 100;

/** The fields of an object schema, or of every object of a union. */
function fieldsOf(input: z.core.$ZodType): string[] {
  if (input instanceof z.ZodObject) return Object.keys(input.shape);
  // Unions are followed to any depth; another kind of schema yields no fields, so audit fields
  // named on it fail the test.
  return input instanceof z.ZodUnion ? input.options.flatMap(fieldsOf) : [];
}

const known: readonly ProcedureContract[] = allContracts;

test.each(known.map((contract): [string, ProcedureContract] => [contract.name, contract]))(
  'the contract of %s keeps the rules',
  (name, contract) => {
    expect(name).toMatch(/^[a-z][A-Za-z0-9]*\.[a-z][A-Za-z0-9]*$/);
    expect(name.length).toBeLessThanOrEqual(LONGEST_NAME);
    for (const sentence of [contract.description, contract.periodExempt ?? contract.description])
      expect(sentence).toMatch(/^(e-)?\p{Lu}.*\.$/su);
    // An audited contract needs exactly one of the two: both give a length of 2 and fail, as does
    // an empty sentence, which the filter drops.
    const monthRules = [contract.period, contract.periodExempt].filter(Boolean);
    expect(monthRules, 'a write names its month or says why it has none').toHaveLength(
      contract.audit ? 1 : 0,
    );
    if (contract.auditFields) {
      expect(contract.audit).toBe(true);
      expect(fieldsOf(contract.input)).toEqual(expect.arrayContaining([...contract.auditFields]));
    }
  },
);
