/** The user manual, below the application's web root. It has a chapter for each role, so all roles share it. */
export const manualPath = "assets/pdf/Corporate Quorvane User Manual v1.1.pdf";
