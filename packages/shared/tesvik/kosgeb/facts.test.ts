/*
 * Checks how a file's declared fields, the company's NACE code and the present day merge into the
 * facts that criteria read. Each case changes a few fields of one shared file and compares just
 * the facts it names, so a change in another fact goes unnoticed by that case.
 */
import { expect, test } from 'vitest';
import { type DeclaringFile, kosFacts } from './facts.ts';

/**
 * Its own code and application day are null, so the unchanged file falls back on the values passed
 * in below.
 */
const FILE: DeclaringFile = {
  foundedOn: null,
  appliedOn: null,
  kobiClass: null,
  naceCode: null,
  naceVerified: true,
  partnershipPercent: '12.5',
  trainingLevel: null,
  jurorScore: null,
  extraFacts: null,
  entrepreneurWomanOrYoung: null,
  technoBadge: true,
  fastGrowth: false,
  equityPositive: null,
  profitAnyPositive: null,
  kosgebRecordActive: null,
  industryRegistry: null,
  assessmentReportDone: null,
};

// '04.10' has no section, so it comes out unverified although the file's flag is true.
test.each<[string, Partial<DeclaringFile>, object]>([
  ['the company’s code', {}, { naceCode: '26.20', naceSection: 'C', naceVerified: true, naceCDegil: false }],
  ['its own code', { naceCode: '62.01' }, { naceSection: 'J', naceCDegil: true }],
  ['no known section', { naceCode: '04.10' }, { naceVerified: false, naceCDegil: null }],
  ['an unverified code', { naceVerified: null }, { naceVerified: false, naceCDegil: null }],
  ['no application day', {}, { appliedOn: '2026-03-20', partnershipPercent: 12.5, teknogirisimRozeti: true }],
  [
    'extra facts',
    { extraFacts: '{"dijitalSirket":true,"fastGrowth":true}' },
    { dijitalSirket: true, fastGrowth: true },
  ],
  ['unreadable extra facts', { extraFacts: '{"fastGrowth":' }, { fastGrowth: false }],
])('facts of a file with %s', (_what, changed, facts) => {
  expect(kosFacts({ ...FILE, ...changed }, '26.20', '2026-03-20')).toMatchObject(facts);
});
