/*
 * Names the read outside its namespace that a defter write outdates.
 */
import type { StaleRules } from './rules.ts';

export const analiz: StaleRules = { defter: ['veriSagligi.matris'] };
