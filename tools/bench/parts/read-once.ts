// Reads a workbook once in a process of its own, as the reading thread does, and tells what that took.
import { readFileSync } from 'node:fs';
import * as XLSX from '@e965/xlsx';
import { parseTasks } from '#workers/parse/tasks.ts';

const [path = '', way] = process.argv.slice(2);
const bytes = new Uint8Array(readFileSync(path));
const started = performance.now();
if (way === 'library') XLSX.read(bytes, { dense: true });
else await parseTasks.parseFile({ bytes, fileName: path, hints: {} }, () => {});
console.log(JSON.stringify({ ms: performance.now() - started, memory: process.resourceUsage().maxRSS }));
