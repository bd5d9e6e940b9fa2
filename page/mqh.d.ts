/** MQL5 that stands in a file of its own. */
declare module '*.mqh' {
  const text: string;
  export default text;
}
