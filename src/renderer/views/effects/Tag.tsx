import styles from './Tag.module.css'

/** Lies on the upper right corner of the positioned element around it. */
export const NewTag = () => <span className={`${styles.tag} ${styles.new}`}>New</span>

export const BetaTag = () => <span className={styles.tag}>Beta</span>
