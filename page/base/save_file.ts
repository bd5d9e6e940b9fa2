/** Offers text or bytes as a download. */
export function saveFile(name: string, content: string | Blob): void {
  const file = content instanceof Blob ? content : new Blob([content], { type: 'text/plain;charset=utf-8' });
  const link = document.createElement('a');
  link.download = name;
  link.href = URL.createObjectURL(file);
  link.click();
  // The download reads the address after this call has returned.
  setTimeout(() => URL.revokeObjectURL(link.href), 4000);
}

/** Older editors misread "—" in a source without this mark. */
export const saveMql5 = (name: string, source: string): void => saveFile(name, `\uFEFF${source}`);
