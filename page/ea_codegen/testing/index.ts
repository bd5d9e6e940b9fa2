/** What the generator's tests build on: forms, trials on small bar files, and the switches to combine. */
export * from './form';
export * from './probe';
export * from './story';
export * from './switches';
export * from './trial';
