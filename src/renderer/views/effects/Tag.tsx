import { strings } from '../../resources/strings'
import styles from './Tag.module.css'

const texts = strings.effectTags

/** Lies on the upper right corner of the positioned element around it. */
export const NewTag = () => <span className={`${styles.tag} ${styles.new}`}>{texts.new}</span>

export const BetaTag = () => <span className={styles.tag}>{texts.beta}</span>
