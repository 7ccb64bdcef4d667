import { dialog } from '#core/pages/dialogs';

/** Uploads a table and shows what became of the former ones. The first one is for the list of parts and services, the other for the rest. */
export const newCsvUploadHistory = dialog(() => import('./new-csv-upload-history/new-csv-upload-history.page'));
export const csvUploadHistory = dialog(() => import('./csv-upload-history/csv-upload-history.page'));
/** Uploads a table, such as the prices of one vendor. */
export const garageItemsCsvUpload = dialog(() => import('./garage-items-csv-upload/garage-items-csv-upload.page'));
