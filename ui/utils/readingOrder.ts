/** Leaves out what shows other characters backwards: "gpj.exe" would look like "exe.jpg". */
export const withoutOverrides = (text: string): string => text.replace(/[\u202D\u202E]/g, '')
