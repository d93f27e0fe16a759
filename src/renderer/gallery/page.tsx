import { createRoot } from 'react-dom/client'
import '../page/globalStyle.css'
import '../resources/fonts.css'
import { defineStyleVariables } from '../resources/styleVariables'
import './gallery.css'
import { Gallery } from './Gallery'

defineStyleVariables(document.documentElement)
createRoot(document.getElementById('app')!).render(<Gallery />)
