const spaced = (text: string) => text.trim().replace(/\s+/g, ' ');

/** The user wrote the company's name. Nobody sees on a screen how many spaces stand between its words. */
export const isNameTyped = (typed: string, name: string): boolean => spaced(typed) === spaced(name);
