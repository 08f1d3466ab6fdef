// Trials of the readers that offices keep outside the project import a file's text from here.
export { decodeTextBytes } from '#shared/text/decode-text.ts';
