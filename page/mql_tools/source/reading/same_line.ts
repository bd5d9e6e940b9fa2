/**
 * Whether a line has the one and, further on, the other. As a single pattern, `sl.*buy` holds the page for seconds where
 * a whole source stands on one line: each "sl" is followed to its end.
 */
export const areOnOneLine = (text: string, first: RegExp, other: RegExp): boolean =>
  text.split('\n').some((line) => {
    const found = first.exec(line);
    return found !== null && other.test(line.slice(found.index + found[0].length));
  });
