import { dialog } from '#core/pages/dialogs';

/** Upload a CSV file and list previous uploads. The first one is for parts and services, the second one for all other files. */
export const newCsvUploadHistory = dialog(() => import('./new-csv-upload-history/new-csv-upload-history.page'));
export const csvUploadHistory = dialog(() => import('./csv-upload-history/csv-upload-history.page'));
/** Uploads a CSV file, such as the prices of a vendor. */
export const garageItemsCsvUpload = dialog(() => import('./garage-items-csv-upload/garage-items-csv-upload.page'));
