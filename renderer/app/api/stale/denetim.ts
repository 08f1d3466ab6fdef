import type { StaleRules } from './rules.ts';

export const denetim: StaleRules = { 'bulgu.goreveDonustur': ['gorev', 'tasks'] };
