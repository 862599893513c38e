/** Answers for `node:os` inside the app, where there is no home folder and no system to ask. */

export const EOL = "\n";
export const homedir = (): string => "/__tidak-ada-home__";
export const tmpdir = (): string => "/tmp";
export const platform = (): string => "ide";
export const type = (): string => "IDE";

export default { EOL, homedir, tmpdir, platform, type };
