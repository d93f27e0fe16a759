import { app_info_default } from '../foundation/appInfo'

const version = document.getElementById('version-num')
if (version) version.textContent = `Version ${app_info_default.version}`
